import { expect, test } from 'vitest';
import { declareSurfaces } from '../surfaces.ts';
import { recordHistoryEntry, savedHistoryOf } from './history.ts';
import { initialNavigationState, type NavigationState } from './navigationState.ts';

const link = (entrypointId: string) => ({ surface: 'main', entrypointId });
const tile = (tab: string) => ({ t: { pane: 'p1', tab, index: 0 } });

function stateWith(
  views: readonly string[],
  index: number,
  unsaved: readonly string[] = [],
): NavigationState {
  const surfaces = declareSurfaces({ main: 'stack', aside: 'stack' }, { unsaved });
  const entries = views.map((names, at) => {
    const [main = '', aside] = names.split(' ');
    return { key: `h${at}`, surfaces: { main: [link(main)], aside: aside ? [link(aside)] : [] } };
  });
  return {
    ...initialNavigationState(surfaces, {}),
    history: { entries, index },
    nextHistoryKey: views.length,
  };
}

const outline = ({ history: { entries, index } }: Pick<NavigationState, 'history'>) => [
  entries.map(({ surfaces, tiles }) => `${surfaces.main?.[0]?.entrypointId}${tiles?.t?.tab ?? ''}`).join(' '),
  index,
];

test.each([
  ['replace', 'a b1 c', 1],
  ['push', 'a b b1', 2],
  [undefined, 'a b b1 c', 2],
] as const)('a change of tabs is recorded with mode %s', (mode, entries, index) => {
  const changed = recordHistoryEntry(stateWith(['a', 'b', 'c'], 1), tile('1'), mode);
  expect(outline(changed)).toEqual([entries, index]);
  expect(recordHistoryEntry(changed, tile('1'), mode)).toBe(changed);
});

test('a change is recorded in the next step if that shows the same view', () => {
  expect(outline(recordHistoryEntry(stateWith(['a', 'a', 'b'], 0), tile('1')))).toEqual(['a a1 b', 1]);
});

test('only the newest fifty history steps are kept', () => {
  const views = Array.from({ length: 50 }, (_, at) => `v${at}`);
  const { history } = recordHistoryEntry(stateWith(views, 49), tile('1'));
  expect([history.entries.length, history.index, history.entries[0]?.key, history.entries[49]?.key]).toEqual([
    50,
    49,
    'h1',
    'h50',
  ]);
});

test('history steps that differ only in unsaved details are saved as one', () => {
  expect(outline(savedHistoryOf(stateWith(['a x', 'a y', 'b'], 2, ['aside'])))).toEqual(['a b', 1]);
});
