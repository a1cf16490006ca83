import { tailReadArgs } from '../../contracts/coordinator/methods/transcripts.ts';
import type { IncomingRequest } from '../../foundation/edge/portSession.ts';
import { errorMessage } from '../../foundation/errors/errorText.ts';
import type { TailPage, TailRead } from '../../contracts/coordinator/tailPage.ts';
import type { ReplyOutcome } from '../../contracts/coordinator/portFrames.ts';
import { SOURCE_FAILURE_CODES } from '../../contracts/coordinator/sourceFailure.ts';
import { type DispatchMethod, failed } from '../methodDispatcher.ts';
import type { AgentHarnessTracker } from './harnessTracker.ts';
import type { TranscriptTail } from './ports.ts';
import type { SlotAgents } from './slotAgents.ts';

export interface TailPathsDeps {
  dispatch: DispatchMethod;
  tracker: AgentHarnessTracker;
  lookUpAgent(agentId: string): Promise<void>;
  agents: SlotAgents;
  /** Absent where nothing reads transcripts from the backend. */
  tail: TranscriptTail | null;
  log(line: string): void;
}

/** Reads a transcript where it lives: from the backend for its Bots, else from the gateway. */
export function createTailPaths(deps: TailPathsDeps) {
  const { dispatch, tracker, agents, tail, log } = deps;

  const noteOpened = (agentId: string) => {
    // The user may have gone on to another chat in the meantime.
    if (agents.opening === agentId) agents.current = agentId;
  };

  const readFromGateway = async (request: IncomingRequest, agentId: string): Promise<ReplyOutcome> => {
    const reply = await dispatch(request.method, request.args, request.signal, request.demand);
    if (tracker.harnessOf(agentId) === 'unsupported')
      return failed(SOURCE_FAILURE_CODES.serverTranscript, 'Unsupported agent harness');
    if (tail?.isActive({ agentId })) return readFromServer(tail, request, agentId, reply);
    if (reply.status === 'ok' && request.method === 'openAgentTail') noteOpened(agentId);
    return reply;
  };

  const readFromServer = async (
    from: TranscriptTail,
    request: IncomingRequest,
    agentId: string,
    gatewayReply?: ReplyOutcome,
  ): Promise<ReplyOutcome> => {
    const read = request.args as TailRead;
    try {
      if (request.method === 'getAgentTranscriptTail')
        return { status: 'ok', value: await from.getAgentTranscriptTail(read, request.signal) };
      return tracker.requiredAgents.has(agentId)
        ? await openRequired(from, read, request.signal)
        : await openWithSecondOpinion(from, read, request.signal, gatewayReply);
    } catch (error) {
      if (from.isActive({ agentId }))
        return failed(SOURCE_FAILURE_CODES.serverTranscript, errorMessage(error));
      return gatewayReply ?? readFromGateway(request, agentId);
    }
  };

  const openRequired = async (
    from: TranscriptTail,
    read: TailRead,
    signal: AbortSignal,
  ): Promise<ReplyOutcome> => {
    const page = await from.openAgentTail(read, signal);
    const mark = await dispatch('setAgentUnread', { id: read.id, isUnread: false });
    noteOpened(read.id);
    if (mark.status === 'ok') return { status: 'ok', value: page };
    log(`mark read after an open failed: ${mark.failure.code}`);
    return { status: 'ok', value: { ...page, isReadMarkFailed: true } };
  };

  const openWithSecondOpinion = async (
    from: TranscriptTail,
    read: TailRead,
    signal: AbortSignal,
    handedOver?: ReplyOutcome,
  ): Promise<ReplyOutcome> => {
    const [gateway, server] = await Promise.all([
      handedOver ?? dispatch('openAgentTail', read, signal, 'background'),
      from.openAgentTail(read, signal),
    ]);
    if (gateway.status === 'ok') from.noteSecondOpinion(read, { gateway: gateway.value as TailPage, server });
    else if (!handedOver)
      log(
        `node-agent-coordinator: gateway openAgentTail beside the server tail failed: ${gateway.failure.message}`,
      );
    noteOpened(read.id);
    return { status: 'ok', value: server };
  };

  return async (request: IncomingRequest): Promise<ReplyOutcome> => {
    const read = tailReadArgs.check(request.args, []);
    // The dispatcher says what is wrong.
    if (!read.ok) return dispatch(request.method, request.args, request.signal, request.demand);
    const agentId = read.value.id;
    if (request.method === 'openAgentTail') agents.opening = agentId;
    await deps.lookUpAgent(agentId);
    if (tail?.isActive({ agentId }) && tracker.requiredAgents.has(agentId))
      return readFromServer(tail, { ...request, args: read.value }, agentId);
    return readFromGateway(request, agentId);
  };
}
