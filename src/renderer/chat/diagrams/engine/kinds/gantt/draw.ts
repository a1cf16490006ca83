import { CHART_WIDTH, type DrawDiagram } from '../../drawing.ts';
import { type Box, boxAround, boxAt, boxOf, grown, onCircle, overlaps } from '../../geometry.ts';
import { hue, ink, plainSurface, tint, tintedSurface } from '../../palette.ts';
import { type Content, coordinates, movedTo, path, polygon, rect } from '../../svgWriter.ts';
import { type Labeller, MINOR_SIZE } from '../../text/labels.ts';
import { STRONG, type TextBlock } from '../../text/runs.ts';
import { haloOf, writeLabel, writeSvgText } from '../../text/svgText.ts';
import { calendarUnits, later } from './calendarUnits.ts';
import { formatDate } from './dateFormats.ts';
import { type GanttChart, parseGanttChart } from './parse.ts';
import { scheduleTasks, type Task } from './schedule.ts';
import { chooseInterval, DEFAULT_FORMATS, ticksBetween } from './timeAxis.ts';

const ROW_HEIGHT = 28;
const BAR_HEIGHT = 22;
const SECTION_PADDING = 5;
const MOST_SHADED_DAYS = 120;

interface Scale {
  start: Date;
  end: Date;
  xOf(date: Date): number;
}

export const drawGanttChart: DrawDiagram = (source, label) => {
  const chart = parseGanttChart(source);
  const today = new Date();
  const tasks = scheduleTasks(chart, today);
  const sections = [...Map.groupBy(tasks, ({ section }) => section)].map(([name, own]) => ({
    own,
    name: label(name, { size: MINOR_SIZE, style: STRONG, maxWidth: 96 }),
  }));
  const namesWidth = Math.max(...sections.map(({ name }) => name.width && name.width + 16));
  const width = CHART_WIDTH - namesWidth;
  const times = tasks.flatMap(({ start, end }) => [start.getTime(), end.getTime()]);
  const [first, last] = [Math.min(...times), Math.max(...times)];
  const scale: Scale = {
    start: new Date(first),
    end: new Date(last),
    xOf: (date) => ((date.getTime() - first) / (last - first || 1)) * width,
  };

  const content: Content[] = [];
  const extents: Box[] = [];
  let top = 0;
  for (const { name, own } of sections) {
    const rows: Box[][] = [];
    for (const task of own) {
      const bar = drawTask(task, label(task.name, { size: MINOR_SIZE, maxWidth: Infinity }), scale, width);
      const free = chart.isCompact
        ? rows.findIndex((row) => !row.some((taken) => overlaps(taken, grown(bar.bounds, -0.5))))
        : -1;
      const row = free < 0 ? rows.push([]) - 1 : free;
      rows[row]?.push(bar.bounds);
      extents.push({ ...bar.bounds, top, bottom: top });
      content.push(movedTo({ x: 0, y: top + SECTION_PADDING + (row + 0.5) * ROW_HEIGHT }, bar.content));
    }
    content.unshift(path(coordinates`M${-namesWidth} ${top}H${width}`, { stroke: ink.grid }));
    content.push(
      writeSvgText(name, -namesWidth, top + SECTION_PADDING + (ROW_HEIGHT - name.lineHeight) / 2, {
        fill: ink.muted,
      }),
    );
    top += Math.max(rows.length * ROW_HEIGHT, name.height + 8) + 2 * SECTION_PADDING;
  }

  const axis = drawAxis(chart, scale, top, label);
  const showsToday = chart.showsToday && today > scale.start && today < scale.end;
  return {
    title: chart.title,
    content: [
      drawExcludedDays(chart, scale, top),
      axis.content,
      showsToday && path(coordinates`M${scale.xOf(today)} 0V${top}`, { stroke: hue('red') }),
      content,
    ],
    bounds: boxAround([boxAt(-namesWidth, 0, CHART_WIDTH, top), ...extents, ...axis.extents]),
  };
};

/** Draws the task at y = 0. Its name goes inside the bar if it fits, or else on the side that has room. */
function drawTask({ start, end, tags }: Task, name: TextBlock, { xOf }: Scale, width: number) {
  const colour = tags.includes('crit') ? hue('red') : ink.accent;
  const surface = tags.includes('done')
    ? plainSurface
    : tags.includes('active')
      ? { fill: tint(colour, 36), stroke: colour }
      : tintedSurface(colour);
  const isPoint = tags.includes('milestone') || tags.includes('vert');
  const middle = (xOf(start) + xOf(end)) / 2;
  const bar = boxOf({ x: middle, y: 0, w: isPoint ? 16 : Math.max(2, xOf(end) - xOf(start)), h: BAR_HEIGHT });
  const half = name.width / 2 + 6;
  const fitsInside = !isPoint && 2 * half <= bar.right - bar.left;
  const x = fitsInside
    ? middle
    : bar.right + 2 * half <= width || bar.left < 2 * half
      ? bar.right + half
      : bar.left - half;
  return {
    content: [
      isPoint
        ? movedTo(
            { x: middle, y: 0 },
            polygon(
              [0, 0.25, 0.5, 0.75].map((turns) => onCircle(8, turns)),
              { fill: colour },
            ),
          )
        : rect(bar, { rx: 5, ...surface }),
      writeLabel(name, { x, y: 0 }, fitsInside ? {} : haloOf(ink.ground)),
    ],
    bounds: boxAround([bar, boxOf({ x, y: 0, w: 2 * half, h: 0 })]),
  };
}

function drawAxis(chart: GanttChart, { start, end, xOf }: Scale, height: number, label: Labeller) {
  const interval = chooseInterval(end.getTime() - start.getTime(), chart.interval);
  const extents: Box[] = [];
  const content = ticksBetween(start, end, interval, chart.firstWeekday).map((tick) => {
    const text = label(formatDate(tick, chart.axisFormat ?? DEFAULT_FORMATS[interval[0]]), {
      size: 11,
      isLiteral: true,
    });
    const frame = { x: xOf(tick), y: -6 - text.height / 2, w: text.width, h: text.height };
    const hasRoom = boxOf(frame).left > (extents.at(-1)?.right ?? -Infinity) + 8;
    if (hasRoom) extents.push(boxOf(frame));
    return [
      path(coordinates`M${frame.x} 0V${height}`, { stroke: ink.grid }),
      hasRoom && writeLabel(text, frame, { fill: ink.muted }),
    ];
  });
  return { content, extents };
}

function drawExcludedDays({ isExcluded }: GanttChart, { start, end, xOf }: Scale, bottom: number): Content {
  if (!isExcluded || end.getTime() - start.getTime() > MOST_SHADED_DAYS * calendarUnits.day.ms) return null;
  return ticksBetween(start, end, ['day', 1], 0)
    .filter(isExcluded)
    .map((day) =>
      rect(
        { left: xOf(day), right: Math.min(xOf(end), xOf(later(day, 'day', 1))), top: 0, bottom },
        { fill: ink.band },
      ),
    );
}
