import { type Box, boxAround, boxOf, type Point } from '../../geometry.ts';
import { ink } from '../../palette.ts';
import { type Content, circle, lineThrough, path, rect } from '../../svgWriter.ts';
import type { Labeller } from '../../text/labels.ts';
import { haloOf, writeLabel } from '../../text/svgText.ts';
import type { Series } from './parse.ts';

/** The field of the chart. Both its directions go from 0 to 1. */
export interface Plot {
  isHorizontal: boolean;
  /** How many categories or values there are along the chart. */
  count: number;
  /** Greatest width of a bar, along the chart. */
  widestBar: number;
  shareAt(index: number): number;
  shareOf(value: number): number;
  pointAt(along: number, up: number): Point;
  colourOf(series: Series): string;
}

const MOST_DOTS = 40;

/** Texts at the ends of bars and points, with the room that they take. */
export function createNotes({ isHorizontal }: Plot, label: Labeller) {
  const extents: Box[] = [];
  function write(point: Point, written: string | undefined): Content {
    if (!written) return null;
    const text = label(written, { size: 11, maxWidth: 110 });
    const centre = isHorizontal
      ? { x: point.x + 7 + text.width / 2, y: point.y }
      : { x: point.x, y: point.y - 6 - text.height / 2 };
    extents.push(boxOf({ ...centre, w: text.width, h: text.height }));
    return writeLabel(text, centre, haloOf(ink.ground));
  }
  return { write, extents };
}

/** Stacks the bars of a group, and puts the groups side by side. */
export function drawBars(
  groups: readonly Series[][],
  plot: Plot,
  writeValue: (point: Point, value: string) => Content,
): Content {
  const { count, widestBar, shareAt, shareOf, pointAt, colourOf } = plot;
  const width = Math.min(widestBar, 0.72 / count / groups.length);
  return groups.map((group, place) =>
    Array.from({ length: count }, (_, index) => {
      const start = shareAt(index) + (place - groups.length / 2) * width;
      const ends = { above: 0, below: 0 };
      return group.map((series) => {
        const value = series.values[index];
        if (!value) return null;
        const side = value < 0 ? 'below' : 'above';
        const from = pointAt(start, shareOf(ends[side]));
        ends[side] += value;
        const end = shareOf(ends[side]);
        return [
          rect(boxAround([from, pointAt(start + width, end)]), {
            rx: 2,
            fill: colourOf(series),
            stroke: ink.ground,
          }),
          group.length === 1 && writeValue(pointAt(start + width / 2, end), String(value)),
        ];
      });
    }),
  );
}

export const drawLines = (
  lines: readonly Series[],
  { shareAt, shareOf, pointAt, colourOf }: Plot,
  writeNote: (point: Point, note: string | undefined) => Content,
): Content =>
  lines.map((line) => {
    const colour = colourOf(line);
    const points = line.values.map((value, index) => pointAt(shareAt(index), shareOf(value)));
    return [
      path(lineThrough(...points), {
        fill: 'none',
        stroke: colour,
        'stroke-width': 2,
        'stroke-linejoin': 'round',
      }),
      points.length <= MOST_DOTS &&
        points.map((point) => circle(point, 3.5, { fill: colour, stroke: ink.ground })),
      points.map((point, index) => writeNote(point, line.notes[index])),
    ];
  });
