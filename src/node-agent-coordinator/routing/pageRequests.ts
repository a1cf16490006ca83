import type { IncomingRequest } from '../../foundation/edge/portSession.ts';
import { parseAgentId } from '../../foundation/model/bots/agentId.ts';
import { isStringArray, isUnknownRecord } from '../../foundation/validate/records.ts';
import type { ReplyOutcome } from '../../contracts/coordinator/portFrames.ts';
import { SOURCE_FAILURE_CODES } from '../../contracts/coordinator/sourceFailure.ts';
import { type DispatchMethod, failed } from '../methodDispatcher.ts';
import type { TranscriptTail } from './ports.ts';
import type { SlotAgents } from './slotAgents.ts';

export type DispatchRequest = (request: IncomingRequest) => Promise<ReplyOutcome>;

export interface PageRequestsDeps {
  dispatch: DispatchMethod;
  readTail: DispatchRequest;
  tail: TranscriptTail | null;
  agents: SlotAgents;
  noteRoster(agents: unknown): void;
  forgetAgent(agentId: string): void;
}

const creations = ['createAgent', 'createAgentFromTemplate', 'createGroup', 'duplicateAgent'];
const done: ReplyOutcome = { status: 'ok', value: null };

/** Answers the pages, and learns from the answers which Bots there are. */
export function createPageRequests(deps: PageRequestsDeps): DispatchRequest {
  const { dispatch, tail, agents } = deps;

  const learnFrom = (method: string, args: unknown, value: unknown) => {
    if (creations.includes(method) && isUnknownRecord(value)) deps.noteRoster([value.agent]);
    if (method === 'deleteAgents' && isUnknownRecord(args) && isUnknownRecord(value)) {
      const kept = [value.refusedAgentIds, value.failedAgentIds].flatMap(idsOf);
      for (const id of idsOf(args.ids)) if (!kept.includes(id)) deps.forgetAgent(id);
    }
  };

  return async (request) => {
    const { method, args, signal, demand } = request;
    const named = isUnknownRecord(args) ? args : {};
    const id = parseAgentId(named.id);
    switch (method) {
      case 'noteMountedAgent':
        if (id === null) return invalid('noteMountedAgent needs { id }');
        agents.opening = id;
        tail?.noteMountedAgent({ id });
        return done;
      case 'noteTranscriptOpened': {
        const { sessionId } = named;
        if (id === null || (sessionId !== undefined && typeof sessionId !== 'string'))
          return invalid('noteTranscriptOpened needs { id, sessionId? }');
        tail?.noteTranscriptOpened({ id, ...(sessionId !== undefined && { sessionId }) });
        return done;
      }
      case 'openAgentTail':
      case 'getAgentTranscriptTail':
        return deps.readTail(request);
    }
    const reply = await dispatch(method, args, signal, demand);
    if (reply.status === 'ok') learnFrom(method, args, reply.value);
    return reply;
  };
}

const idsOf = (value: unknown) => (isStringArray(value) ? value : []);
const invalid = (message: string) => failed(SOURCE_FAILURE_CODES.invalidArguments, message);
