import { expect, test } from 'vitest';
import { boxAt } from '../geometry.ts';
import { findEdgeCluster } from './edgeCluster.ts';
import { drawMarker } from './markers.ts';
import { packComponents } from './packComponents.ts';
import { flattenPath, parsePathData } from './pathData.ts';
import { drawStyledEdge } from './styledEdge.ts';

test('an edge takes its width from its style, and none is drawn without a stroke', () => {
  const arrow = drawMarker('arrow_point', { x: 100, y: 50 }, { x: 1, y: 0 }, 'red');
  const plain = '<path d="M0 0"/><path d="M100 50L92 53.36L92 46.64Z" fill="red" stroke="none"/>';
  expect(drawStyledEdge('M0 0', arrow, { 'stroke-width': '1px' })).toBe(plain);
  expect(drawStyledEdge('M0 0', arrow, { 'stroke-width': '9' }, true)).toBe(
    `<g stroke-width="2.75">${plain}</g>`,
  );
  expect(drawStyledEdge('M0 0', arrow, { stroke: 'none' })).toBe('');
});

test('paths flatten into subpaths, and arcs bulge to their side', () => {
  expect(flattenPath(parsePathData('M0 0H1e1M20-.5V3'))).toEqual([
    [
      { x: 0, y: 0 },
      { x: 10, y: 0 },
    ],
    [
      { x: 20, y: -0.5 },
      { x: 20, y: 3 },
    ],
  ]);
  expect(flattenPath(parsePathData('M0 0A5 5 0 0 1 10 0'))[0]?.[4]).toEqual({
    x: expect.closeTo(5),
    y: expect.closeTo(-5),
  });
});

test('an edge belongs to the innermost cluster, unless it crosses a frame', () => {
  const clusters = [boxAt(0, 0, 100, 100), boxAt(10, 10, 40, 40)];
  const find = (d: string) => findEdgeCluster([], [], clusters, parsePathData(d));
  expect([find('M20 20L30 30'), find('M20 20L200 20'), find('M-9 -9H200V200')]).toEqual([
    clusters[1],
    '',
    undefined,
  ]);
});

test('disconnected parts go into rows only when that is narrower', () => {
  const nodes = [50, 200, 350].map((x) => ({ x, y: 10, w: 100, h: 20, parent: -1 }));
  expect(packComponents(nodes, [], 1000, 50)).toBeUndefined();
  expect(packComponents(nodes, [], 300, 50)).toEqual({ width: 250, height: 90 });
  expect(nodes[2]).toMatchObject({ x: 50, y: 80 });
});
