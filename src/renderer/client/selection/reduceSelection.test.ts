import { expect, test } from 'vitest';
import { reduceSelection, type SelectionFacts, type SelectionState } from './reduceSelection.ts';

const on = (currentAgentId: string | null, others: Partial<SelectionState> = {}): SelectionState => ({
  currentAgentId,
  isLoadPending: false,
  currentSessionId: '',
  ...others,
});
const visible = (...ids: string[]) => ({ ids: new Set(ids), firstVisibleId: ids[0] ?? null });
const pending = { isLoadPending: true };

test.each([
  [
    'a deleted Bot gives way to the first one',
    on('x', { currentSessionId: 's' }),
    { visible: visible('a', 'b') },
    on('a'),
  ],
  ['a deleted Bot gives way to none where there is no other', on('x'), {}, on(null)],
  ['a Bot that is opening stays selected', on('x', pending), { visible: visible('a') }, on('x', pending)],
  ['a preferred Bot that has arrived is no longer pending', on('a', pending), { preferredId: 'a' }, on('a')],
  ['a Bot just chosen is pending', on('a', pending), { preferredId: 'a', isPending: true }, on('a', pending)],
  [
    'the remembered Bot comes before the preferred one',
    on(null),
    {
      preferredId: 'a',
      visible: visible('a', 'b'),
      restoration: { restoredSelectionId: 'b', isRosterComplete: false },
    },
    on('b'),
  ],
  [
    'nothing is selected while the remembered Bot may still come',
    on(null),
    {
      preferredId: 'a',
      visible: visible('a'),
      restoration: { restoredSelectionId: 'b', isRosterComplete: false },
    },
    on(null),
  ],
] satisfies [string, SelectionState, Partial<SelectionFacts>, SelectionState][])(
  '%s',
  (_, state, facts, want) =>
    expect(reduceSelection(state, { preferredId: null, visible: visible(), ...facts })).toEqual(want),
);
