import { describe, expect, test } from 'vitest';
import { type SetupSlot, teamSharedSetupOf } from '../../../../card-formats/teamSharedSetup.ts';
import type { TranscriptEntry } from '../../../../card-formats/transcriptEntry.ts';
import { heldRowsOf } from './heldRows.ts';
import type { ReadWidgetStates } from './seenStatuses.ts';
import { awaitedSetupEntryOf } from './setupFlow.ts';
import { spliceSetupChips } from './spliceChips.ts';

const line = (id: string): TranscriptEntry => ({
  id,
  kind: 'send-message',
  message: { type: 'text', content: id },
});

/** Slots as "kind:status", lines by their suffix. */
function conversation(slots: string, lines: string, flags = {}): TranscriptEntry[] {
  const slotOf = (word: string): SetupSlot => ({ kind: word.split(':')[0]!, status: word.split(':')[1]! });
  const event = teamSharedSetupOf(slots.split(' ').map(slotOf), flags);
  const said = lines.split(' ').filter(Boolean);
  return [
    { id: 'e', kind: 'event', event },
    ...said.map((word) => line(word === 'hello' ? word : `setup:e:${word}`)),
  ];
}
const answered =
  (answeredKind = ''): ReadWidgetStates =>
  () =>
  (kind) =>
    kind === answeredKind ? { kind: 'answered', value: 'carried:1' } : undefined;
const idsOf = (rows: readonly TranscriptEntry[]) =>
  rows.map(({ id }) => id.replace(/^setup:e:|^e(?=#)/, '')).join(' ');

describe('chips', () => {
  test.each([
    ['only the first that waits', 'plugins:proposed memories:proposed', 'opener', {}, '', 'opener #memories'],
    ['in the event’s place without a line', 'memories:proposed', '', {}, '', '#memories'],
    ['not before the opener of a sequence', 'memories:proposed', '', { sequential: true }, '', ''],
    [
      'after the line that stands in for a slot',
      'memories:done plugins:proposed files:proposed',
      'opener memories-none',
      {},
      '',
      'opener memories-none #plugins',
    ],
    [
      'not past an answer that only this window knows',
      'memories:proposed files:proposed',
      'opener',
      {},
      'memories',
      'opener #memories',
    ],
    [
      'past an answer once the next line is there',
      'memories:proposed files:proposed',
      'opener memories',
      {},
      'memories',
      'opener #memories memories #files',
    ],
    [
      'under the last card when no line comes',
      'memories:applied skills:empty files:proposed',
      'opener',
      {},
      '',
      'opener #memories #files',
    ],
    [
      'before the summary of a finished setup',
      'memories:applied files:skipped',
      'opener memories files',
      {},
      '',
      'opener #memories memories #files files e',
    ],
    [
      'only where a superseded setup was answered',
      'memories:applied files:proposed',
      'opener memories',
      { superseded: true },
      '',
      'opener #memories memories e',
    ],
    [
      'in the place of a dropped card',
      'memories:skipped files:applied',
      'opener files',
      {},
      '',
      'opener #files files e',
    ],
    [
      'under the greeting of a new team Bot',
      'plugins:applied files:proposed',
      'hello',
      { setup: true },
      '',
      'hello #plugins #files',
    ],
  ])('stand %s', (_, slots, lines, flags, answeredKind, expected) => {
    expect(idsOf(spliceSetupChips(conversation(slots, lines, flags), answered(answeredKind), false))).toBe(
      expected,
    );
  });

  test('stay the same objects, and the last is waited on until it is answered', () => {
    const entries = conversation('files:proposed', 'opener');
    const rows = spliceSetupChips(entries, answered(), false);
    expect(spliceSetupChips([...entries, line('more')], answered(), false)[1]).toBe(rows[1]);
    expect(awaitedSetupEntryOf(rows, answered(), () => false)).toBe('e#files');
    expect(awaitedSetupEntryOf(rows, answered('files'), () => false)).toBeNull();
  });
});

test.each([
  ['an opening from its first line', 'other', 'a LINE b', {}, 'LINE b'],
  ['nothing of an older conversation', 'other', 'a LINE b', { isOpeningHeld: false }, ''],
  ['a new line and what follows it', 'plane', 'a b LINE c', {}, 'LINE c'],
  ['nothing before the user’s own row', 'plane', 'a LINE own', {}, ''],
  ['nothing without pacing', 'plane', 'a LINE b', { isPacing: false }, ''],
])('pacing holds %s', (_, planeKey, ids, inputs, expected) => {
  const held = heldRowsOf(
    ids.split(' ').map((id) => ({ id })),
    { planeKey: 'plane', held: new Set(), seen: new Set(['a']) },
    planeKey,
    {
      isPacing: true,
      isOpeningHeld: true,
      isPaced: ({ id }) => id === 'LINE',
      isReady: () => true,
      isOwnRow: ({ id }) => id === 'own',
      ...inputs,
    },
  );
  expect([...held].join(' ')).toBe(expected);
});
