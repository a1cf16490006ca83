import { withdrawnLiveState } from '../../../contracts/coordinator/withdrawnLiveState.ts';
import { type DerivedCell, deriveCell } from '../../../foundation/resources/deriveCell.ts';
import type { ConnectionMembers } from '../box/connectionModule.ts';
import { type AgentRow, changeRow, isServerHosted, LIVE_DETAILS } from './agentRow.ts';
import { indexRows } from './rosterRows.ts';
import type { RosterSnapshot } from './rosterSnapshot.ts';
import type { RosterReader } from './rosterStore.ts';

interface DisplayedRosterDeps extends Pick<ConnectionMembers, 'connection' | 'isLineSettling'> {
  roster: Pick<RosterReader, 'snapshots'>;
}

const restingRows = new WeakMap<AgentRow, AgentRow>();

/** For the same row it gives the same object, so that views see which rows have changed. */
function withoutWork(row: AgentRow): AgentRow {
  // The coordinator itself withdraws what Bots on the server do.
  if (!row.isRunning || isServerHosted(row)) return row;
  const resting = restingRows.get(row) ?? changeRow(row, withdrawnLiveState(row), LIVE_DETAILS);
  restingRows.set(row, resting);
  return resting;
}

/**
 * The roster for views that only show what the Bots do: while the box can't be reached, none of its Bots is shown at
 * work. Their turns may go on all the same, so code that waits for the end of a turn has to follow the roster itself.
 */
export function createDisplayedRoster(deps: DisplayedRosterDeps): DerivedCell<RosterSnapshot> {
  const { roster, connection, isLineSettling } = deps;
  let isCutOff = false;
  return deriveCell(
    [roster.snapshots, connection.snapshots, isLineSettling.box],
    () => {
      const now = roster.snapshots.get();
      const isLineDown = !connection.snapshots.get().isStreamLive && !isLineSettling.box.get();
      // Once the line is back, the rows are still old until they have been read again, even if it breaks anew.
      isCutOff = isLineDown || (isCutOff && now.isResyncing);
      if (!isCutOff) return now;
      const rows = now.agents.rows.map(withoutWork);
      return { ...now, agents: { ...now.agents, rows }, agentsById: indexRows(rows) };
    },
    { name: 'displayed-roster' },
  );
}
