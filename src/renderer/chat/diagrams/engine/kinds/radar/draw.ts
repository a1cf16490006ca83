import { clamp } from '../../../../../../foundation/clamp.ts';
import type { DrawDiagram } from '../../drawing.ts';
import { drawLegend } from '../../drawing/legend.ts';
import { boxAround, boxOf, ORIGIN, onCircle } from '../../geometry.ts';
import { ink, seriesColour } from '../../palette.ts';
import { circle, element, lineThrough, path, polygon } from '../../svgWriter.ts';
import { MINOR_SIZE } from '../../text/labels.ts';
import { writeLabel } from '../../text/svgText.ts';
import { parseRadarChart } from './parse.ts';

const RADIUS = 120;
const MOST_RINGS = 20;

export const drawRadarChart: DrawDiagram = (source, label) => {
  const { title, axes, curves, min, max: wishedMax, ticks, isPolygon, showsLegend } = parseRadarChart(source);
  const max = wishedMax ?? Math.max(min, ...curves.flatMap(({ values }) => values));
  const onAxis = (radius: number, axis: number) => onCircle(radius, axis / axes.length);

  const ringCount = clamp(Math.round(ticks), 1, MOST_RINGS);
  const rings = Array.from({ length: ringCount }, (_, index) => {
    const radius = (RADIUS * (index + 1)) / ringCount;
    return isPolygon ? polygon(axes.map((_, axis) => onAxis(radius, axis))) : circle(ORIGIN, radius);
  });
  const names = axes.map((name, axis) => {
    const text = label(name, { size: MINOR_SIZE, maxWidth: 110 });
    const { x, y } = onAxis(1, axis);
    const side = clamp(3 * x, -1, 1);
    return {
      text,
      x: x * (RADIUS + 8) + (side * text.width) / 2,
      y: y * (RADIUS + 8 + text.height / 2),
      w: text.width,
      h: text.height,
    };
  });
  const chart = boxAround([boxOf({ ...ORIGIN, w: 2 * RADIUS, h: 2 * RADIUS }), ...names.map(boxOf)]);
  const legend = showsLegend
    ? drawLegend(
        curves.map(({ name }) => label(name)),
        chart.right + 24,
      )
    : undefined;

  return {
    title,
    content: [
      element(
        'g',
        { fill: 'none', stroke: ink.grid },
        rings,
        axes.map((_, axis) => path(lineThrough(ORIGIN, onAxis(RADIUS, axis)))),
      ),
      curves.map(({ values }, index) =>
        polygon(
          values.map((value, axis) => onAxis(RADIUS * clamp((value - min) / (max - min || 1), 0, 1), axis)),
          {
            fill: seriesColour(index),
            'fill-opacity': 0.16,
            stroke: seriesColour(index),
            'stroke-width': 2,
            'stroke-linejoin': 'round',
          },
        ),
      ),
      names.map((name) => writeLabel(name.text, name, { fill: ink.muted })),
      legend?.content,
    ],
    bounds: boxAround([chart, legend?.bounds ?? chart]),
  };
};
