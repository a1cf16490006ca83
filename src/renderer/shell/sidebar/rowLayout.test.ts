import { expect, test } from 'vitest';
import { virtualItemsOf } from './list/VirtualRows.tsx';
import { computeVisibleRowRange, countOffscreenMarks } from './rowLayout.ts';
import { nextSidebarRow } from './rowOrder.ts';
import { scrollTargetForAgent } from './scrollToRow.ts';

test.each([
  ['a row that begins at the lower edge is drawn', 10, 80, 0, [2, 8]],
  ['past the end, the last rows are drawn', 10, 9000, 3, [7, 10]],
  ['without rows, nothing is drawn', 0, 100, 3, [0, 0]],
])('%s', (_, count, scrollTopPx, overscanRows, [start, end]) => {
  const rowPitchesPx = Array.from({ length: count }, () => 40);
  expect(
    computeVisibleRowRange({ rowPitchesPx, leadingOffsetPx: 0, scrollTopPx, viewportPx: 200, overscanRows }),
  ).toEqual({ start, end });
});

test('spacers stand for exactly the rows that are left out', () => {
  const items = virtualItemsOf(
    'a b c d e f g'.split(' ').map((id) => ({ id })),
    [0, 3, 4, 6],
    10,
  );
  expect(items.map((item) => (item.kind === 'spacer' ? item.heightPx : item.agentId))).toEqual([
    'a',
    20,
    'd',
    'e',
    10,
    'g',
  ]);
});

test('marks scrolled out of view are counted, and the nearest row is reported', () => {
  const entries = [1, 2, 0, 1, 0, 1, 1].map((weight) => ({ weight }));
  expect(countOffscreenMarks(entries, { visibleStart: 3, visibleEnd: 4 })).toEqual({
    above: { count: 3, nearestRowIndex: 1 },
    below: { count: 2, nearestRowIndex: 5 },
  });
});

test.each([
  ['a folded section is unfolded first', 'd', false, { expandSectionId: 'two', scrollTopPx: 182 }],
  ['the rail has no folded sections', 'd', true, { expandSectionId: null, scrollTopPx: null }],
  ['a row in view stays', 'a', false, { expandSectionId: null, scrollTopPx: null }],
])('scrolling to a Bot: %s', (_, agentId, isRail, target) => {
  const sections = [
    { id: 'one', isCollapsed: false, agents: [{ id: 'a' }, { id: 'b' }] },
    { id: 'two', isCollapsed: true, agents: [{ id: 'c' }, { id: 'd' }] },
  ];
  const metrics = {
    rowPx: 50,
    rowGapPx: 2,
    sectionGapPx: 10,
    headerPx: 30,
    rowsPaddingTopPx: 4,
    emptySectionBodyPx: 32,
    railDividerPx: 1,
  };
  const viewport = { leadingOffsetPx: 0, scrollTopPx: 0, viewportPx: 100 };
  expect(scrollTargetForAgent({ sections, isRail, metrics, agentId, ...viewport })).toEqual(target);
});

test.each([
  ['threads of pins follow all pins', 'p2', null, 1, { agentId: 'p1', taskId: 't' }],
  ['the other Bots follow the threads of pins', 'p1', 't', 1, { agentId: 'u', taskId: null }],
  ['it wraps', 'p1', null, -1, { agentId: 'u', taskId: null }],
  ['a thread that has gone counts as its Bot', 'p1', 'gone', 1, { agentId: 'p2', taskId: null }],
] as const)('stepping: %s', (_, agentId, taskId, direction, next) => {
  const walk = {
    pinnedIds: ['p1', 'p2'],
    sidebarOrder: ['p1', 'p2', 'u'],
    threadRows: new Map([['p1', ['t']]]),
  };
  expect(nextSidebarRow({ ...walk, current: { agentId, taskId }, direction })).toEqual(next);
});
