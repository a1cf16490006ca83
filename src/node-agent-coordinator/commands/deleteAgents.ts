import type { CallOptions } from '../../foundation/edge/portSession.ts';
import { errorMessage } from '../../foundation/errors/errorText.ts';
import { isStringArray, isUnknownRecord } from '../../foundation/validate/records.ts';
import type { ServerReadReply } from '../../contracts/coordinator/serverReadReply.ts';
import type { Harness } from '../routing/harnessTracker.ts';

export interface DeletionReply {
  transcript: unknown[];
  refusedAgentIds?: string[];
  failedAgentIds?: string[];
}

export interface DeleteAgentsDeps {
  callGateway(method: string, args: unknown, options?: CallOptions): Promise<unknown>;
  performServerAgentAction(request: { method: string; args: unknown }): Promise<ServerReadReply>;
  harnessOf(agentId: string): Harness | undefined;
  log(line: string): void;
}

type ServerOutcome = 'deleted' | 'refused' | 'failed' | 'left-to-box';

/** Deletes each Bot where it lives. None of them makes the whole fail: each ends deleted, refused or failed. */
export function createAgentDeletion(deps: DeleteAgentsDeps) {
  const { log } = deps;

  const deleteInBox = async (ids: readonly string[], options?: CallOptions): Promise<DeletionReply> => {
    if (ids.length === 0) return { transcript: [] };
    try {
      return deletionReplyOf(await deps.callGateway('deleteAgents', { ids }, options));
    } catch (error) {
      log(`tamb.coordinator.box_agent_delete_failed count=${ids.length} error=${errorMessage(error)}`);
      return { transcript: [], failedAgentIds: [...ids] };
    }
  };

  const deleteOnServer = async (id: string): Promise<ServerOutcome> => {
    const logged = (what: string) => log(`tamb.coordinator.server_agent_delete_failed agentId=${id} ${what}`);
    let reply: ServerReadReply;
    try {
      reply = await deps.performServerAgentAction({ method: 'deleteAgent', args: { id } });
    } catch (error) {
      logged(`error=${errorMessage(error)}`);
      return 'failed';
    }
    if (reply.status === 'ok') return 'deleted';
    if (reply.status === 'unimplemented' && deps.harnessOf(id) === undefined) return 'left-to-box';
    logged(`status=${reply.status}${reply.status === 'unavailable' ? ` kind=${reply.kind}` : ''}`);
    return reply.status === 'refused' ? 'refused' : 'failed';
  };

  return async (ids: readonly string[], options?: CallOptions): Promise<unknown> => {
    // Only the backend can say whether a Bot exists that the roster doesn't have yet.
    const candidates = ids.filter((id) => deps.harnessOf(id) !== 'box');
    if (candidates.length === 0) return deps.callGateway('deleteAgents', { ids }, options);
    const first = deleteInBox(
      ids.filter((id) => !candidates.includes(id)),
      options,
    );
    const byOutcome: Record<ServerOutcome, string[]> = {
      deleted: [],
      refused: [],
      failed: [],
      'left-to-box': [],
    };
    for (const id of candidates)
      byOutcome[options?.signal?.aborted ? 'failed' : await deleteOnServer(id)].push(id);
    if (byOutcome.deleted.length > 0) void mirrorInBox(byOutcome.deleted);

    const replies = [await first, await deleteInBox(byOutcome['left-to-box'], options)] as const;
    const refused = [...replies.flatMap((reply) => reply.refusedAgentIds ?? []), ...byOutcome.refused];
    const failed = [...replies.flatMap((reply) => reply.failedAgentIds ?? []), ...byOutcome.failed];
    return {
      transcript: replies[1].transcript.length > 0 ? replies[1].transcript : replies[0].transcript,
      ...(refused.length > 0 && { refusedAgentIds: refused }),
      ...(failed.length > 0 && { failedAgentIds: failed }),
    };
  };

  /** The box lists the backend's Bots, too, and forgets them by itself in the end. */
  async function mirrorInBox(ids: string[]): Promise<void> {
    try {
      await deps.callGateway('deleteAgents', { ids }, { demand: 'background' });
    } catch (error) {
      log(`tamb.coordinator.box_delete_mirror_deferred count=${ids.length} error=${errorMessage(error)}`);
    }
  }
}

function deletionReplyOf(value: unknown): DeletionReply {
  const { transcript, refusedAgentIds, failedAgentIds } = isUnknownRecord(value) ? value : {};
  return {
    transcript: Array.isArray(transcript) ? transcript : [],
    ...(isStringArray(refusedAgentIds) && { refusedAgentIds }),
    ...(isStringArray(failedAgentIds) && { failedAgentIds }),
  };
}
