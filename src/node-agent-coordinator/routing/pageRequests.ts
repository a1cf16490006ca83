import type { IncomingRequest } from '../../foundation/edge/portSession.ts';
import { parseAgentId } from '../../foundation/model/bots/agentId.ts';
import { isUnknownRecord } from '../../foundation/validate/records.ts';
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
}

const done: ReplyOutcome = { status: 'ok', value: null };

export function createPageRequests(deps: PageRequestsDeps): DispatchRequest {
  const { dispatch, tail, agents } = deps;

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
    return dispatch(method, args, signal, demand);
  };
}

const invalid = (message: string) => failed(SOURCE_FAILURE_CODES.invalidArguments, message);
