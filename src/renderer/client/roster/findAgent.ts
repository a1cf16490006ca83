import type { CellView } from '../../../foundation/resources/cell.ts';
import { ClientError } from '../../../foundation/resources/clientFailure.ts';
import type { AgentRow } from './agentRow.ts';
import type { RosterSnapshot } from './rosterSnapshot.ts';

export type FoundAgent = { kind: 'found'; agent: AgentRow } | { kind: 'missing' | 'account-changed' };

export async function findAgent(
  id: string,
  {
    snapshots,
    scope,
    readAgain,
  }: { snapshots: CellView<RosterSnapshot>; scope: AbortSignal; readAgain(): void },
): Promise<FoundAgent> {
  const isDecided = () => {
    const { agentsById, hasSettledSources, isFetching } = snapshots.get();
    return scope.aborted || agentsById.has(id) || (hasSettledSources && !isFetching);
  };
  // A link may name a Bot that is younger than the last read.
  if (!snapshots.get().agentsById.has(id)) readAgain();
  if (!isDecided()) {
    const { promise, resolve } = Promise.withResolvers<void>();
    const check = () => isDecided() && resolve();
    const stop = snapshots.subscribe(check);
    scope.addEventListener('abort', check);
    await promise;
    scope.removeEventListener('abort', check);
    stop();
  }
  if (scope.aborted) return { kind: 'account-changed' };
  const { agentsById, failure, boxFailure } = snapshots.get();
  const agent = agentsById.get(id);
  if (agent) return { kind: 'found', agent };
  const unread = failure ?? boxFailure;
  if (unread) throw new ClientError(unread);
  return { kind: 'missing' };
}
