import { expect, test } from 'vitest';
import { layoutGraph } from '../graph/layoutGraph.ts';
import { gridNode, measureBlockGrid } from './block/grid.ts';
import { layoutBlocks } from './block/layout.ts';
import { formatDate } from './gantt/dateFormats.ts';
import { parseGanttChart } from './gantt/parse.ts';
import { scheduleTasks } from './gantt/schedule.ts';
import { layoutTreemap } from './treemap/layout.ts';

test('tasks follow each other, also ones written later, and skip excluded days', () => {
  const text =
    'gantt\ndateFormat DD.MM.YY\nexcludes weekends\nc :after b, 1w\na :a, 05.03.26, 3d\nb :b, 2d\nd :02.03.26, until b';
  const tasks = scheduleTasks(parseGanttChart({ type: 'gantt', text, config: {} }), new Date());
  expect(
    tasks.map(({ start, end }) => `${formatDate(start, '%e %b')} to ${formatDate(end, '%e %b')}`),
  ).toEqual(['12 Mar to 21 Mar', '5 Mar to 10 Mar', '10 Mar to 12 Mar', '2 Mar to 10 Mar']);
});

test('a span is cut to the columns left in its row', () => {
  const children = [2, 5, 1].map((span) => gridNode({ span, nw: 10, nh: 10 }));
  measureBlockGrid(gridNode({ columns: 3, children }), 0, 0);
  expect(children.map(({ col, row, span }) => [col, row, span])).toEqual([
    [0, 0, 2],
    [2, 0, 1],
    [0, 1, 1],
  ]);
});

test('blocks move apart until the labels of parallel edges lie side by side', () => {
  const [source, target] = [gridNode({ nw: 40, nh: 40 }), gridNode({ nw: 40, nh: 40 })];
  const link = { source, target, label: { width: 50, height: 16 } };
  const [first, second] = layoutBlocks(gridNode({ children: [source, target] }), [link, link]);
  expect(Math.abs((first?.lx ?? 0) - (second?.lx ?? 0))).toBeGreaterThanOrEqual(58);
});

test('tiles take area by value; empty ones are left out, and a low group gets the short header', () => {
  type Node = { value: number; children: Node[] };
  const leaf = (value: number): Node => ({ value, children: [] });
  const items = layoutTreemap<Node>([leaf(1), leaf(0), { value: 0, children: [leaf(3)] }], 400, 20, {
    gap: 0,
    header: 6,
    short: 4,
    side: 4,
  });
  expect(items).toMatchObject([
    { series: 2, w: 300, headed: true, header: 4 },
    { series: 0, x: 300, w: 100 },
    { series: 2, x: 4, y: 4, w: 292, h: 12 },
  ]);
});

test('a loop begins with its first node, and branches stand as they are written', () => {
  const nodes = Array.from({ length: 3 }, () => ({ parent: -1, x: 0, y: 0, w: 40, h: 40 }));
  const edges = [
    [0, 1],
    [0, 2],
    [1, 0],
  ].map(([src = 0, dst = 0]) => ({ src, dst, length: 1, route: [], label: { x: 0, y: 0, w: 0, h: 0 } }));
  layoutGraph({ direction: 'TB', nodes, edges, rankGap: 40 });
  const [first, left, right] = nodes.map(({ x, y }) => ({ x, y }));
  expect([first!.y < left!.y, left!.y === right!.y, left!.x < right!.x]).toEqual([true, true, true]);
});
