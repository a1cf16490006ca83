import { expect, test } from 'vitest';
import { createCell } from '../../../foundation/resources/cell.ts';
import { createManualClock } from '../../../foundation/timing/testing/manualClock.ts';
import { type AgentRow, blankRow } from '../../client/roster/agentRow.ts';
import { createPacedRows } from './previewPace.ts';

const rosterOf = (text: string, fields: Partial<AgentRow> = {}) => {
  const row: AgentRow = {
    ...blankRow('pip'),
    isRunning: true,
    lastEntry: { kind: 'text', text },
    updatedAt: text.length,
    ...fields,
  };
  return {
    agents: { selectedId: null, rows: [row] },
    agentsById: new Map([[row.id, row]]),
    hasSettledSources: true,
    isShowingRestoredRoster: false,
  };
};

test('streamed words show once a second; the end of the answer shows at once', async () => {
  const clock = createManualClock();
  const roster = createCell(rosterOf(''));
  const { snapshots, follow } = createPacedRows(roster, clock);
  const shown: unknown[] = [];
  follow();
  snapshots.subscribe(() => shown.push(snapshots.get().rows[0]?.lastEntry));

  for (const text of ['One', 'One two', 'One two three']) roster.set(rosterOf(text));
  expect(shown).toEqual([]);
  await clock.advance(1000);
  roster.set(rosterOf('One two three four'));
  roster.set(rosterOf('The end', { isRunning: false }));
  expect(shown).toMatchObject([{ text: 'One two three' }, { text: 'The end' }]);
});

test('the first Bots are shown once other sources have loaded too, or after a short wait', async () => {
  const clock = createManualClock();
  const first = { ...rosterOf('One'), hasSettledSources: false };
  const roster = createCell(first);
  const { snapshots, follow } = createPacedRows(roster, clock);
  follow();
  const held = { isHeld: true, rows: [] };
  expect(snapshots.get()).toMatchObject(held);
  roster.set({ ...first, hasSettledSources: true });
  expect(snapshots.get()).toMatchObject({ isHeld: false, rows: [{ id: 'pip' }] });

  // The next account's Bots.
  roster.set({ ...first, agents: { selectedId: null, rows: [] }, agentsById: new Map() });
  roster.set(first);
  expect(snapshots.get()).toMatchObject(held);
  await clock.advance(800);
  expect(snapshots.get()).toMatchObject({ isHeld: false, rows: [{ id: 'pip' }] });
});
