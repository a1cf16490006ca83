import type { CoordinatorSource } from '../transport/source.ts';
import { isServerHosted } from './agentRow.ts';
import type { RosterContext } from './rosterContext.ts';

export interface DeletionWrites {
  /** The Bots leave the list at once. Those that the reply names as refused or failed come back. */
  deleteAgents(ids: readonly string[]): ReturnType<CoordinatorSource['deleteAgents']>;
}

export interface Deletions {
  writes: DeletionWrites;
  isPending(id: string): boolean;
  /** A Bot that was deleted stays out of the list for as long as its own source has it. */
  releaseUnlisted(isUnlisted: (id: string, isTemporal: boolean) => boolean): void;
}

interface Mark {
  isTemporal: boolean;
  /** Two deletions of one Bot may overlap, and the failure of one must not undo the other. */
  calls: number;
  isDeleted: boolean;
}

export function createDeletions(
  context: RosterContext,
  onDeleted: (ids: readonly string[]) => void,
): Deletions {
  const marks = new Map<string, Mark>();

  const mark = (id: string): [string, Mark] => {
    const own = marks.get(id) ?? {
      isTemporal: isServerHosted(context.listedRow(id)),
      calls: 0,
      isDeleted: false,
    };
    own.calls++;
    marks.set(id, own);
    return [id, own];
  };

  async function deleteAgents(ids: readonly string[]) {
    const marked = ids.map(mark);
    context.publish();
    let deleted: readonly string[] = [];
    try {
      const reply = await context.source.deleteAgents({ ids: [...ids] });
      const kept = new Set([...(reply.refusedAgentIds ?? []), ...(reply.failedAgentIds ?? [])]);
      deleted = ids.filter((id) => !kept.has(id));
      return reply;
    } finally {
      for (const [id, own] of marked) {
        own.calls--;
        own.isDeleted ||= deleted.includes(id);
        if (own.calls === 0 && !own.isDeleted) marks.delete(id);
      }
      if (deleted.length > 0 && !context.scope.aborted) onDeleted(deleted);
      context.publish();
      if (marked.some(([, { isTemporal }]) => isTemporal)) context.refreshServerRoster();
    }
  }

  return {
    writes: { deleteAgents },
    isPending: (id) => marks.has(id),
    releaseUnlisted(isUnlisted) {
      for (const [id, { calls, isTemporal }] of marks)
        if (calls === 0 && isUnlisted(id, isTemporal)) marks.delete(id);
    },
  };
}
