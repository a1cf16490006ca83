import { sumOf } from '../../../../../foundation/sumOf.ts';
import { boxAt } from '../geometry.ts';
import { ink, plainSurface, tint } from '../palette.ts';
import { type AuthorStyle, shapeAttributes, textColourOf } from '../styles/authorStyles.ts';
import { type Content, coordinates, path, rect } from '../svgWriter.ts';
import { type Labeller, MINOR_SIZE } from '../text/labels.ts';
import { STRONG, type TextBlock } from '../text/runs.ts';
import { writeLabel, writeSvgText } from '../text/svgText.ts';
import type { Figure } from './figure.ts';

export interface RecordCell {
  text: TextBlock;
  isMinor?: boolean;
}

export interface RecordContent {
  name: string;
  /** What sort of thing it is, shown above the name. */
  stereotype?: string | undefined;
  /** Tables, one below the other. */
  compartments: RecordCell[][][];
  style: AuthorStyle;
}

const RADIUS = 8;
const PADDING_X = 12;
const PADDING_Y = 7;
const COLUMN_GAP = 12;
const ROW_GAP = 2;

const rowHeight = (row: readonly RecordCell[]) => Math.max(...row.map(({ text }) => text.height)) + ROW_GAP;

/** A class, an entity or a requirement: a name over lists of members. */
export function recordFigure(
  { name, stereotype, compartments, style }: RecordContent,
  label: Labeller,
): Figure {
  const title = label(name, { style: STRONG, maxWidth: 260 });
  const sort = stereotype ? label(`«${stereotype}»`, { size: MINOR_SIZE }) : undefined;
  const tables = compartments
    .filter((rows) => rows.length > 0)
    .map((rows) => ({
      rows,
      columns: (rows[0] ?? [])
        .map((_, column) => Math.max(...rows.map((row) => row[column]?.text.width ?? 0)))
        .map((width) => width && width + COLUMN_GAP),
      height: sumOf(rows.map(rowHeight)) + 2 * PADDING_Y,
    }));
  const headHeight = title.height + (sort?.height ?? 0) + 2 * PADDING_Y;
  const w =
    Math.max(64, title.width, sort?.width ?? 0, ...tables.map(({ columns }) => sumOf(columns) - COLUMN_GAP)) +
    2 * PADDING_X;
  const h = headHeight + sumOf(tables.map(({ height }) => height));
  const [left, top] = [-w / 2, -h / 2];
  const colour = textColourOf(style);
  const minor = { fill: colour ?? ink.muted };

  const head =
    tables.length === 0
      ? rect(boxAt(left, top, w, h), { rx: RADIUS, fill: tint(ink.accent, 14) })
      : path(
          coordinates`M${left} ${top + headHeight}V${top + RADIUS}Q${left} ${top} ${left + RADIUS} ${top}H${-left - RADIUS}Q${-left} ${top} ${-left} ${top + RADIUS}V${top + headHeight}Z`,
          { fill: tint(ink.accent, 14) },
        );
  const surface = { rx: RADIUS, ...plainSurface, ...shapeAttributes(style) };
  const content: Content[] = [
    rect(boxAt(left, top, w, h), { class: 'trelk-node', ...surface, stroke: 'none' }),
    !style.fill && head,
    rect(boxAt(left, top, w, h), { ...surface, fill: 'none' }),
    sort && writeLabel(sort, { x: 0, y: top + PADDING_Y + sort.height / 2 }, minor),
    writeLabel(title, { x: 0, y: top + headHeight - PADDING_Y - title.height / 2 }, { fill: colour }),
  ];
  let y = top + headHeight;
  for (const { rows, columns } of tables) {
    content.push(path(coordinates`M${left} ${y}H${-left}`, { stroke: surface.stroke }));
    y += PADDING_Y;
    for (const row of rows) {
      content.push(
        row.map(({ text, isMinor }, column) =>
          writeSvgText(
            text,
            left + PADDING_X + sumOf(columns.slice(0, column)),
            y + ROW_GAP / 2,
            isMinor ? minor : { fill: colour },
          ),
        ),
      );
      y += rowHeight(row);
    }
    y += PADDING_Y;
  }
  return { w, h, content };
}
