import { expect, test } from 'vitest';
import type { MarketplaceTarget } from './model/targets.ts';
import { nextStack, paneKey, shownPane, stackFrom } from './panes.ts';

const category: MarketplaceTarget = { kind: 'category-filter', filterKey: 'money', fromQuery: 'mon' };

test('going back from a category leads to the search that opened it, and then to the list', () => {
  const steps = [{ kind: 'search', query: 'mon' } as const, category].map((target) => ({
    kind: 'push' as const,
    target,
  }));
  const deep = steps.reduce(nextStack, stackFrom({ kind: 'manage' }));
  const search = nextStack(deep, { kind: 'back' });
  expect([paneKey(shownPane(search)), search.draft]).toEqual(['search:search', 'mon']);
  const list = nextStack(search, { kind: 'back' });
  expect([paneKey(shownPane(list)), list.draft]).toEqual(['manage', '']);
});

test('a second search takes the place of the first', () => {
  const search = (query: string) => ({ kind: 'push' as const, target: { kind: 'search' as const, query } });
  const stack = [search('a'), search('b')].reduce(nextStack, stackFrom({ kind: 'browse' }));
  expect([stack.panes.length, stack.draft]).toEqual([2, 'b']);
});

test('a server’s page closes when the server is removed, unless the user has moved on', () => {
  const server = { kind: 'detail', target: { kind: 'installed', serverId: '1' } } as const;
  const stack = nextStack(stackFrom({ kind: 'manage' }), { kind: 'push', target: server.target });
  const leave = { kind: 'gone', pane: server } as const;
  expect(paneKey(shownPane(nextStack(stack, leave)))).toBe('manage');
  const further = nextStack(stack, { kind: 'push', target: category });
  expect(nextStack(further, leave)).toBe(further);
});
