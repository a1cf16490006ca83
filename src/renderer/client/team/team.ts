import type { SelectedTeam, TeamFallback } from '../../../contracts/host/teams.ts';
import { type CellView, createCell } from '../../../foundation/resources/cell.ts';
import { type ReadState, shownValue } from '../../../foundation/resources/readState.ts';
import { createBackoffReader } from '../reads/backoffReader.ts';
import { createHostResource, type HostReadDeps } from '../reads/hostReads.ts';

/** The team in whose name the user works. */
export interface TeamStore {
  /** `fallback` is always null here: it has gone to the notice. */
  snapshots: CellView<ReadState<SelectedTeam>>;
  previousTeamId: CellView<number | null>;
  connect(): void;
  ingestChanged(team: SelectedTeam): void;
  noteReconnect(): void;
  noteWindowFocus(): void;
  reset(): void;
  dispose(): void;
}

export function createTeamStore(
  deps: HostReadDeps,
  noteFallback: (notice: TeamFallback | null) => void,
): TeamStore {
  const previousTeamId = createCell<number | null>(null, { name: 'previous-team' });
  let isStale = false;

  const prepare = ({ selectedTeamId, fallback }: SelectedTeam): SelectedTeam => {
    const before = shownValue(team.snapshots.get())?.selectedTeamId ?? null;
    if (before !== null && before !== selectedTeamId) previousTeamId.set(before);
    noteFallback(fallback);
    return { selectedTeamId, fallback: null };
  };
  const team = createHostResource(deps, {
    domain: 'team',
    operation: 'getMivrenSelectedTeam',
    async read(signal): Promise<SelectedTeam | null> {
      const answer = await deps.desktop.getMivrenSelectedTeam();
      // An overtaken answer may be another account's, and must raise no notice.
      return signal.aborted ? null : prepare(answer);
    },
  });
  const refreshFailed = () => {
    if (team.snapshots.get().status === 'failed') void team.refresh();
  };
  const backoff = createBackoffReader({
    name: 'team-selected-team-reread',
    clock: deps.clock,
    facts: () => ({ isStale, isInFlight: team.snapshots.get().status === 'loading' }),
    isOnline: () => true,
    retry: refreshFailed,
  });
  const stopWatching = team.onSettle((state) => {
    isStale = state.status === 'failed' && state.failure.retry !== null;
    backoff.evaluate();
  });

  return {
    snapshots: team.snapshots,
    previousTeamId,
    connect: () => void team.refresh(),
    ingestChanged: (changed) => team.ingest(prepare(changed)),
    noteReconnect: refreshFailed,
    noteWindowFocus: refreshFailed,
    reset() {
      isStale = false;
      previousTeamId.set(null);
      team.reset();
      backoff.evaluate();
    },
    dispose() {
      stopWatching();
      backoff.dispose();
      team.dispose();
    },
  };
}
