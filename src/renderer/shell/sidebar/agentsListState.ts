import type { ClientFailure } from '../../../foundation/resources/clientFailure.ts';
import type { ReadState } from '../../../foundation/resources/readState.ts';
import { isAsleepFailure, isRefusedFailure } from '../../client/reads/failureKinds.ts';
import type { RosterLoadState } from '../../client/roster/rosterSnapshot.ts';

export interface AgentsListFacts<Row> {
  rows: readonly Row[];
  /** Failed reads of the box's and the server's Bots. */
  failures: readonly ClientFailure[];
  isBoxParked: boolean;
  loadState: RosterLoadState;
}

/** A box that sleeps or isn't granted is no failure of the list. */
export function agentsListState<Row>({
  rows,
  failures,
  isBoxParked,
  loadState,
}: AgentsListFacts<Row>): ReadState<readonly Row[]> {
  const hasRows = rows.length > 0;
  const previous = hasRows && { previous: rows };
  const isBlocked = failures.some(isRefusedFailure);
  if (isBlocked || failures.some((failure) => isAsleepFailure(failure, isBoxParked)))
    return hasRows
      ? { status: 'ready', value: rows }
      : { status: 'unavailable', reason: isBlocked ? 'access-blocked' : 'asleep' };
  const [failure] = failures;
  if (failure) return { status: 'failed', failure, ...previous };
  if (loadState === 'loading') return { status: 'loading', ...previous };
  return hasRows ? { status: 'ready', value: rows } : { status: 'empty' };
}
