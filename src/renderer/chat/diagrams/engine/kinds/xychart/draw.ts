import { clamp } from '../../../../../../foundation/clamp.ts';
import { CHART_WIDTH, type DrawDiagram } from '../../drawing.ts';
import { drawLegend } from '../../drawing/legend.ts';
import { boxAround, boxAt } from '../../geometry.ts';
import { ink, seriesColour } from '../../palette.ts';
import { lineThrough, movedTo, path } from '../../svgWriter.ts';
import { drawNamesBelow, type Mark, namesLeftOfPlot } from './axisNames.ts';
import { type Axis, parseXyChart, type Series, type XyChart } from './parse.ts';
import { createNotes, drawBars, drawLines, type Plot } from './plots.ts';
import { scaleFor } from './scale.ts';

const UPRIGHT_HEIGHT = 240;
const ROW_HEIGHT = 34;
const LEAST_WIDTH = 240;
const WIDEST_BAR = 40;
const LEGEND_GAP = 24;

export const drawXyChart: DrawDiagram = (source, label) => {
  const chart = parseXyChart(source);
  const { isHorizontal, lines, barGroups, x, y } = chart;
  const series = [...barGroups.flat(), ...lines];
  const count = Math.max(x.categories?.length ?? 0, ...series.map(({ values }) => values.length));
  const isInBands = barGroups.length > 0 || x.categories !== undefined || count === 1;
  const shareAt = (index: number) => (isInBands ? (index + 0.5) / count : index / (count - 1));
  const { ticks, shareOf } = scaleFor(extremesOf(chart), y.range);

  // Series of one name share a colour.
  const identities = [...new Set(series.map((one) => one.name || one))];
  const named = identities.filter((identity) => typeof identity === 'string');
  const legend = drawLegend(
    named.map((name) => label(name, { maxWidth: 130 })),
    0,
    (index) => seriesColour(identities.indexOf(named[index] ?? '')),
  );
  const legendWidth = named.length > 0 ? LEGEND_GAP + legend.bounds.right : 0;

  const along = marksAlong(x, count, shareAt);
  const up = ticks.map((tick): Mark => ({ share: shareOf(tick), name: String(tick) }));
  const aside = isHorizontal
    ? namesLeftOfPlot(along, x.title, label)
    : namesLeftOfPlot(
        up.map(({ share, name }) => ({ share: 1 - share, name })),
        y.title,
        label,
      );
  const width = Math.max(LEAST_WIDTH, CHART_WIDTH - aside.width - legendWidth);
  const height = isHorizontal ? clamp(count * ROW_HEIGHT, 120, 600) : UPRIGHT_HEIGHT;
  const left = aside.draw(height);
  const below = isHorizontal
    ? drawNamesBelow(up, y.title, width, height, label)
    : drawNamesBelow(along, x.title, width, height, label);

  const plot: Plot = {
    isHorizontal,
    count,
    widestBar: WIDEST_BAR / (isHorizontal ? height : width),
    shareAt,
    shareOf,
    pointAt: (along, up) =>
      isHorizontal ? { x: up * width, y: along * height } : { x: along * width, y: (1 - up) * height },
    colourOf: (one: Series) => seriesColour(identities.indexOf(one.name || one)),
  };
  const acrossAt = (value: number) => lineThrough(plot.pointAt(0, value), plot.pointAt(1, value));
  const notes = createNotes(plot, label);
  const content = [
    up.map(({ share }) => path(acrossAt(share), { stroke: ink.grid })),
    drawBars(barGroups, plot, (point, value) => chart.showsValues && notes.write(point, value)),
    path(acrossAt(shareOf(0)), { stroke: ink.line }),
    drawLines(lines, plot, notes.write),
    left.content,
    below.content,
    named.length > 0 && movedTo({ x: width + LEGEND_GAP, y: height / 2 }, legend.content),
  ];
  const legendHeight = named.length > 0 ? legend.bounds.bottom - legend.bounds.top : 0;
  return {
    title: chart.title,
    content,
    bounds: boxAround([
      boxAt(-aside.width, 0, aside.width + width + legendWidth, height),
      boxAt(width, (height - legendHeight) / 2, 0, legendHeight),
      left.bounds,
      below.bounds,
      ...notes.extents,
    ]),
  };
};

/** The values of lines, and both ends of each stack of bars. */
function extremesOf({ lines, barGroups }: XyChart): number[] {
  const bars = barGroups.flatMap((group) =>
    Array.from({ length: Math.max(...group.map(({ values }) => values.length)) }, (_, index) => {
      const ends = { above: 0, below: 0 };
      for (const { values } of group)
        ends[(values[index] ?? 0) < 0 ? 'below' : 'above'] += values[index] ?? 0;
      return [ends.above, ends.below];
    }).flat(),
  );
  return [...lines.flatMap(({ values }) => values), ...bars];
}

function marksAlong({ categories, range }: Axis, count: number, shareAt: (index: number) => number): Mark[] {
  if (categories) return categories.map((name, index) => ({ share: shareAt(index), name }));
  const { ticks, shareOf } = scaleFor([], range ?? [1, count]);
  const [first, last] = [shareAt(0), shareAt(count - 1)];
  return ticks
    .filter((tick) => range || Number.isInteger(tick))
    .map((tick) => ({ share: first + shareOf(tick) * (last - first), name: String(tick) }));
}
