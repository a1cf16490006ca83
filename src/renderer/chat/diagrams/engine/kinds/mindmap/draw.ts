import { sumOf } from '../../../../../../foundation/sumOf.ts';
import type { DrawDiagram } from '../../drawing.ts';
import type { Figure } from '../../drawing/figure.ts';
import { type ShapeName, shapeFigure } from '../../drawing/shapes.ts';
import { type Box, boxAround, boxOf, type Frame, ORIGIN } from '../../geometry.ts';
import { plainSurface, seriesColour, tint, tintedSurface } from '../../palette.ts';
import { type OutlineItem, outlineOf } from '../../source/outline.ts';
import { readStatements, type Statement, unquoted } from '../../source/statements.ts';
import { type Content, coordinates, movedTo, path } from '../../svgWriter.ts';
import { hasIcon } from '../../text/icons.ts';
import { MINOR_SIZE, TEXT_SIZE } from '../../text/labels.ts';
import { STRONG } from '../../text/runs.ts';

interface Branch {
  figure: Figure;
  colour: string;
  children: Branch[];
  /** Includes the branch's descendants. */
  height: number;
}

const FORMS: [RegExp, ShapeName][] = [
  [/^\S*?\(\((.*)\)\)$/s, 'circle'],
  [/^\S*?\)\)(.*)\(\($/s, 'hexagon'],
  [/^\S*?\{\{(.*)\}\}$/s, 'hexagon'],
  [/^\S*?\[(.*)\]$/s, 'box'],
  [/^\S*?\((.*)\)$/s, 'rounded'],
  [/^\S*?\)(.*)\($/s, 'stadium'],
];
const ROW_GAP = 8;
const LEVEL_GAP = 30;

const heightOf = (branches: readonly Branch[]) =>
  sumOf(branches.map(({ height }) => height + ROW_GAP)) - ROW_GAP;

export const drawMindmap: DrawDiagram = (source, label) => {
  const { header, body } = readStatements(source, { pattern: /(?:"`[^`]*`"|.)+/g });
  // Classes would need the author's own style sheets.
  const [root, second] = outlineOf(body.filter(({ text }) => !text.startsWith('::')));
  /** An icon stands on the line below its node. */
  const iconOf = (statement: Statement) =>
    /^::icon\((?:.*\s)?[a-z]+-([\w-]+)\)/.exec(body[body.indexOf(statement) + 1]?.text ?? '')?.[1] ?? '';
  if (!root || second) throw (second?.statement ?? header).error('Expecting exactly one root');

  function branchOf({ statement, children }: OutlineItem, depth: number, colour: string): Branch {
    const written = statement.text.replace(/:::.*/, '');
    const [form, shape = 'rounded'] = FORMS.find(([pattern]) => pattern.test(written)) ?? [];
    const icon = iconOf(statement);
    const name = unquoted(form?.exec(written)?.[1] ?? written);
    const text = label(hasIcon(icon) && !name.startsWith('`') ? `fa:fa-${icon} ${name}` : name, {
      maxWidth: 130,
      size: depth > 1 ? MINOR_SIZE : TEXT_SIZE,
      style: depth === 0 ? STRONG : 0,
    });
    const figure = shapeFigure(shape, text, depth === 1 ? tintedSurface(colour) : plainSurface);
    const own = children.map((child, index) =>
      branchOf(child, depth + 1, depth === 0 ? seriesColour(index) : colour),
    );
    return { figure, colour, children: own, height: Math.max(figure.h, heightOf(own)) };
  }

  const lines: Content[] = [];
  const nodes: Content[] = [];
  const boxes: Box[] = [];
  function put({ w, h, content }: Figure, x: number, y: number): Frame {
    nodes.push(movedTo({ x, y }, content));
    boxes.push(boxOf({ x, y, w, h }));
    return { x, y, w, h };
  }
  function fanOut(parent: Frame, branches: readonly Branch[], side: 1 | -1): void {
    const from = { x: parent.x + (side * parent.w) / 2, y: parent.y };
    let top = parent.y - heightOf(branches) / 2;
    for (const { figure, colour, children, height } of branches) {
      const to = { x: from.x + side * LEVEL_GAP, y: top + height / 2 };
      const bend = (from.x + to.x) / 2;
      lines.push(
        path(coordinates`M${from}C${bend} ${from.y} ${bend} ${to.y} ${to}`, {
          fill: 'none',
          stroke: tint(colour, 70),
          'stroke-width': 1.5,
        }),
      );
      fanOut(put(figure, to.x + (side * figure.w) / 2, to.y), children, side);
      top += height + ROW_GAP;
    }
  }

  const { figure, children } = branchOf(root, 0, '');
  const centre = put(figure, ORIGIN.x, ORIGIN.y);
  const onRight =
    children.findIndex(
      (_, index) => heightOf(children.slice(0, index + 1)) + ROW_GAP >= heightOf(children) / 2,
    ) + 1;
  fanOut(centre, children.slice(0, onRight), 1);
  fanOut(centre, children.slice(onRight), -1);
  return { content: [lines, nodes], bounds: boxAround(boxes) };
};
