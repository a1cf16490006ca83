import { clamp } from '../../../../../../foundation/clamp.ts';
import type { DrawDiagram } from '../../drawing.ts';
import { boxAt, type Point } from '../../geometry.ts';
import { hue, ink, plainSurface, tint } from '../../palette.ts';
import { readStatements } from '../../source/statements.ts';
import type { DiagramSource } from '../../source/syntaxError.ts';
import { circle, coordinates, lineThrough, movedTo, path, rect } from '../../svgWriter.ts';
import { MINOR_SIZE } from '../../text/labels.ts';
import { STRONG } from '../../text/runs.ts';
import { writeLabel } from '../../text/svgText.ts';

const COLUMN_WIDTH = 96;
const SCORE_STEP = 24;
const SCORES = [1, 2, 3, 4, 5];

function parseJourney(source: DiagramSource) {
  const { body, title } = readStatements(source, { hasTitle: true });
  const sections = [{ name: '', tasks: [] as { name: string; score: number; people: string }[] }];
  for (const { text, error } of body) {
    const begun = /^section\s+(.+)/.exec(text)?.[1];
    const [, name, score, people = ''] = /^(.+?):\s*(\d+(?:\.\d+)?)\s*(?::(.*))?$/.exec(text) ?? [];
    if (begun) sections.push({ name: begun, tasks: [] });
    else if (name) sections.at(-1)?.tasks.push({ name, score: clamp(Number(score), 1, 5), people });
    else throw error('Expecting a task and its score');
  }
  return { title, sections: sections.filter(({ tasks }) => tasks.length > 0) };
}

function drawFace(centre: Point, score: number) {
  const colour = hue(score > 3 ? 'green' : score < 3 ? 'red' : 'yellow');
  const features = coordinates`M-4 -4v2M4 -4v2M-4.5 ${5.5 - score / 2}q4.5 ${(score - 3) * 2.5} 9 0`;
  return movedTo(
    centre,
    circle({ x: 0, y: 0 }, 12, { fill: tint(colour, 30), stroke: colour }),
    path(features, { fill: 'none', stroke: ink.text, 'stroke-width': 1.5, 'stroke-linecap': 'round' }),
  );
}

export const drawJourney: DrawDiagram = (source, label) => {
  const { title, sections } = parseJourney(source);
  const yOf = (score: number) => 24 + (5 - score) * SCORE_STEP;
  const textTop = yOf(1) + 20;
  const fit = { size: MINOR_SIZE, maxWidth: COLUMN_WIDTH - 10 };
  const columns = sections
    .flatMap(({ tasks }) => tasks)
    .map(({ name, score, people }, index) => ({
      x: (index + 0.5) * COLUMN_WIDTH,
      y: yOf(score),
      score,
      name: label(name, fit),
      people: label(people, { ...fit, size: 11 }),
    }));
  const width = columns.length * COLUMN_WIDTH;

  const names = sections.map(({ name, tasks }) =>
    label(name, { size: MINOR_SIZE, style: STRONG, maxWidth: tasks.length * COLUMN_WIDTH - 16 }),
  );
  const bandHeight = Math.max(0, ...names.map(({ width, height }) => width && height + 10));
  let right = 0;
  const bands = sections.map(({ tasks }, index) => {
    const left = right;
    right += tasks.length * COLUMN_WIDTH;
    const name = names[index];
    return name?.width
      ? [
          rect({ left: left + 2, right: right - 2, top: -bandHeight, bottom: 0 }, { rx: 6, ...plainSurface }),
          writeLabel(name, { x: (left + right) / 2, y: -bandHeight / 2 }),
        ]
      : null;
  });

  return {
    title,
    content: [
      bands,
      SCORES.map((score) => path(coordinates`M2 ${yOf(score)}H${width - 2}`, { stroke: ink.grid })),
      path(lineThrough(...columns), { fill: 'none', stroke: ink.line, 'stroke-width': 1.5 }),
      columns.map(({ x, y, score, name, people }) => [
        drawFace({ x, y }, score),
        writeLabel(name, { x, y: textTop + name.height / 2 }),
        writeLabel(people, { x, y: textTop + name.height + 2 + people.height / 2 }, { fill: ink.muted }),
      ]),
    ],
    bounds: boxAt(
      0,
      -bandHeight,
      width,
      bandHeight +
        textTop +
        Math.max(0, ...columns.map(({ name, people }) => name.height + 2 + people.height)),
    ),
  };
};
