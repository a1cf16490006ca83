import { sumOf } from '../../../../../../foundation/sumOf.ts';
import type { DrawDiagram } from '../../drawing.ts';
import { drawLegend } from '../../drawing/legend.ts';
import { boxAround, boxOf, onCircle, ORIGIN } from '../../geometry.ts';
import { ink, seriesColour } from '../../palette.ts';
import { readStatements, unquoted } from '../../source/statements.ts';
import { coordinates, path } from '../../svgWriter.ts';

const OUTER_RADIUS = 96;
const INNER_RADIUS = 54;

export const drawPieChart: DrawDiagram = (source, label) => {
  const { header, body, title } = readStatements(source, { hasTitle: true });
  const showsValues = [header, ...body].some(({ text }) => /^(?:pie\s+)?showData/.test(text));
  const slices = body
    .filter(({ text }) => text !== 'showData')
    .map(({ text, error }) => {
      const [, name, value] = /^("[^"]*"|[^:]+?)\s*:\s*(\d*\.?\d+)$/.exec(text) ?? [];
      if (!name) throw error('Expecting a name and a number that is not negative');
      return { name: unquoted(name), value: Number(value) };
    });
  const total = sumOf(slices.map(({ value }) => value));
  if (!(total > 0 && total < Infinity)) throw header.error('Expecting a value above zero');

  let turns = 0;
  const sectors = slices.map(({ value }, index) => {
    const start = turns;
    turns += value / total;
    return (
      value > 0 &&
      path(sector(start, turns), {
        fill: seriesColour(index),
        stroke: value < total ? ink.ground : 'none',
        'stroke-width': 2,
        'stroke-linejoin': 'round',
      })
    );
  });
  const legend = drawLegend(
    slices.map(({ name, value }) =>
      label(
        `${name}${showsValues ? ` (${value})` : ''}  <b>${Math.round((value / total) * 1000) / 10}%</b>`,
        { maxWidth: 280 },
      ),
    ),
    OUTER_RADIUS + 32,
  );
  return {
    title: title ?? /\stitle\s+(.+)/.exec(header.text)?.[1],
    content: [sectors, legend.content],
    bounds: boxAround([boxOf({ ...ORIGIN, w: 2 * OUTER_RADIUS, h: 2 * OUTER_RADIUS }), legend.bounds]),
  };
};

/** Each rim is two arcs, since one can't make a whole circle. */
function sector(start: number, end: number): string {
  const rim = (radius: number, sweep: number, last: number) =>
    [(start + end) / 2, last]
      .map((turns) => coordinates`A${radius} ${radius} 0 0 ${sweep} ${onCircle(radius, turns)}`)
      .join('');
  return `${coordinates`M${onCircle(OUTER_RADIUS, start)}`}${rim(OUTER_RADIUS, 1, end)}${coordinates`L${onCircle(INNER_RADIUS, end)}`}${rim(INNER_RADIUS, 0, start)}Z`;
}
