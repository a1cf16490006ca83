import { expect, test } from 'vitest';
import type { EntrypointLink } from '../entrypointLink.ts';
import { createPane, openTabInPane, type Pane } from './pane.ts';
import {
  moveTab,
  normalizePaneTree,
  type PaneNode,
  removePane,
  type Split,
  splitBeside,
} from './paneTree.ts';

const tab = (entrypointId: string): EntrypointLink => ({ surface: 's', entrypointId });

/** `p1:a*b` is a pane with the tabs a and b, of which a is active. */
function pane(text: string): Pane {
  const [id, names = ''] = text.split(':');
  const tabs = names.replace('*', '').split('').map(tab);
  return { ...createPane({ id, tabs }), active: Math.max(0, names.indexOf('*') - 1) };
}

const outline = (node: PaneNode | null): string => {
  if (!node) return 'none';
  if (node.kind === 'split') return `(${node.children.map(outline).join(' ')})`;
  return `${node.id}:${node.tabs.map((one, at) => one.entrypointId + (at === node.active ? '*' : '')).join('')}`;
};

const split = (one: PaneNode, other: PaneNode, ratio?: number): Split => ({
  kind: 'split',
  direction: 'row',
  ...(ratio !== undefined && { ratio }),
  children: [one, other],
});

test.each([
  ['p1:ab*c', 'b', { index: 2 }, 'p1:acb*'],
  ['p1:ab*c', 'c', {}, 'p1:abc*'],
  ['p1:ab*c', 'a', { activate: false, index: 2 }, 'p1:b*ca'],
  ['p1:ab*c', 'x', {}, 'p1:abx*c'],
  ['p1:ab*c', 'x', { activate: false, index: 0 }, 'p1:xab*c'],
  ['p1:ab*c', 'x', { activate: false, index: 9 }, 'p1:ab*cx'],
  ['p1:', 'x', { activate: false }, 'p1:x*'],
] as const)('the pane %s with %s opened by %o becomes %s', (before, opened, options, after) => {
  expect(outline(openTabInPane(pane(before), tab(opened), options))).toBe(after);
});

const isTab = () => true;

test('a damaged saved layout is repaired where possible', () => {
  const broken = (active: number) => ({ ...pane('p1:abc'), active });
  const normalize = (node: PaneNode) => normalizePaneTree(node, new Set(), { isTab });
  expect([7, 1.5, -1].map((active) => outline(normalize(broken(active))))).toEqual([
    'p1:abc*',
    'p1:a*bc',
    'p1:a*bc',
  ]);
  expect(normalize(split(pane('p1:a'), pane('p1:b')))).toBe(null);
  expect(normalize(pane(':a'))).toBe(null);
  const whole = split(pane('p1:a'), pane('p2:b'), 0.3);
  expect(normalize(whole)).toBe(whole);
  expect(normalize({ ...whole, ratio: 0.5 })).not.toHaveProperty('ratio');
  expect(normalize({ ...whole, ratio: 3 })).not.toHaveProperty('ratio');
});

test.each([
  [{ from: { paneId: 'p1', index: 0 }, to: 'p2' }, '(p1:b* p2:ca*)'],
  [{ from: { paneId: 'p2', index: 0 }, to: 'p1', index: 0 }, 'p1:c*ab'],
  [{ from: { paneId: 'p1', index: 0 }, to: 'p1', index: 1 }, '(p1:ba* p2:c*)'],
  [{ from: { paneId: 'p1', index: 5 }, to: 'p2' }, null],
  [{ from: { paneId: 'p1', index: 0 }, to: 'p9' }, null],
  [{ from: { paneId: 'p1', index: 0 }, to: 'p1' }, null],
])('the move %o leads to %s', (move, after) => {
  const tree = split(pane('p1:a*b'), pane('p2:c*'));
  const moved = moveTab(tree, move);
  if (after === null) expect(moved).toBe(tree);
  else expect(outline(moved)).toBe(after);
});

test('a pane can be split, and removing one gives its space to its neighbour', () => {
  const options = { besideId: 'p1', pane: pane('p2:b'), side: 'left', sizing: { share: 0.3 } } as const;
  const tree = splitBeside(pane('p1:a'), options);
  expect(tree).toMatchObject({ direction: 'row', ratio: 0.3 });
  expect([outline(tree), outline(removePane(tree, 'p2')), outline(removePane(pane('p1:a'), 'p1'))]).toEqual([
    '(p2:b* p1:a*)',
    'p1:a*',
    'none',
  ]);
});
