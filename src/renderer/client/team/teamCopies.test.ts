import { expect, test, vi } from 'vitest';
import { createCell } from '../../../foundation/resources/cell.ts';
import { createManualClock } from '../../../foundation/timing/testing/manualClock.ts';
import type { RosterReader } from '../roster/rosterStore.ts';
import { createTeamCopyWatchers } from './teamCopies.ts';

test.each([
  ['the main window turns to the copy once it is listed', null, 'original', [['copy']]],
  ['a user who has gone to another chat stays there', null, 'other', []],
  ['a chat’s own window stays with its Bot', 'original', 'original', []],
])('%s', (_, popoutAgentId, currentAgentId, selected) => {
  const listed = createCell<string[]>([]);
  const roster = { snapshots: listed, agentNow: (id: string) => listed.get().find((one) => one === id) };
  const select = vi.fn<(agentId: string) => void>();
  const copies = createTeamCopyWatchers({
    desktop: { popoutAgentId },
    roster: roster as unknown as RosterReader,
    selection: { select, readCurrentAgentId: () => currentAgentId },
    launcher: { noteTeamBotCreated() {} },
    clock: createManualClock(),
  });
  for (const newestEntryId of ['hello', 'team-copy:copy'])
    copies.ingestAgentActivity({ agentId: 'original', client: { newestEntryId } } as never);
  listed.set(['copy']);
  expect(select.mock.calls).toEqual(selected);
});
