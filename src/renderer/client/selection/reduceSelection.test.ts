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
    'a deleted one gives way to the first',
    on('x', { currentSessionId: 's' }),
    { visible: visible('a', 'b') },
    on('a'),
  ],
  ['or to none', on('x'), {}, on(null)],
  ['but not while it is being opened', on('x', pending), { visible: visible('a') }, on('x', pending)],
  ['the preferred one has arrived', on('a', pending), { preferredId: 'a' }, on('a')],
  ['the user chose it just now', on('a', pending), { preferredId: 'a', isPending: true }, on('a', pending)],
  [
    'the remembered one comes first',
    on(null),
    {
      preferredId: 'a',
      visible: visible('a', 'b'),
      restoration: { restoredSelectionId: 'b', isRosterComplete: false },
    },
    on('b'),
  ],
  [
    'it may still come',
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
