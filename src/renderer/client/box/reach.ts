import type { BoxHostPhase } from '../../../contracts/host/boxState.ts';
import { useStore, useStoreSelector } from '../../platform/stores/useStoreSelector.ts';
import { type AgentRow, isServerHosted } from '../roster/agentRow.ts';
import { useClient } from '../useClient.tsx';
import { boxAccessOf, isAccessRefused } from './boxAccess.ts';
import type { ConnectionSnapshot } from './connection.ts';

/**
 * `asleep` is no trouble: writing wakes the box. The window itself reports `offline`, `refused` and `rebuilding`, for
 * all Bots at once.
 */
export type Reach = 'reachable' | 'asleep' | 'waking' | 'offline' | 'refused' | 'rebuilding' | 'unreachable';

type Lines = Pick<
  ConnectionSnapshot,
  'isOnline' | 'isStreamLive' | 'isBoxAsleep' | 'isWayUnknown' | 'isServerFeedLive'
>;

/** The server's feed opens only once its Bots are listed, so until then they share the state of the box. */
export function reachOf(home: 'box' | 'server', lines: Lines, phase: BoxHostPhase): Reach {
  if (home === 'server' ? lines.isServerFeedLive : lines.isStreamLive) return 'reachable';
  if (!lines.isOnline) return 'offline';
  // Without the backend, a sleeping box can't be woken.
  if (lines.isWayUnknown) return 'unreachable';
  if (phase === 'waking') return 'waking';
  return phase === 'asleep' || phase === 'away' || lines.isBoxAsleep ? 'asleep' : 'unreachable';
}

export function useReach(agent: Pick<AgentRow, 'harness'>): Reach {
  const { connection, boxHostPhase, isBoxWaking, roster, computerRebuild } = useClient();
  const lines = useStoreSelector(connection.snapshots, linesOf);
  const isRefused = useStoreSelector(roster.snapshots, ({ boxFailure }) =>
    isAccessRefused(boxAccessOf(boxFailure)),
  );
  const reach = reachOf(isServerHosted(agent) ? 'server' : 'box', lines, useStore(boxHostPhase.snapshots));
  const isWaking = useStore(isBoxWaking);
  const isRebuilding = useStoreSelector(computerRebuild.lockSnapshots, ({ isLocked }) => isLocked);
  if (reach !== 'unreachable') return reach === 'asleep' && isWaking ? 'waking' : reach;
  if (isRebuilding) return 'rebuilding';
  if (isRefused) return 'refused';
  return isWaking ? 'waking' : reach;
}

const linesOf = ({ isOnline, isStreamLive, isBoxAsleep, isWayUnknown, isServerFeedLive }: Lines): Lines => ({
  isOnline,
  isStreamLive,
  isBoxAsleep,
  isWayUnknown,
  isServerFeedLive,
});
