import { Code } from '@connectrpc/connect';
import type { Clock } from '../../../../foundation/clock.ts';
import { payloadRead } from '../../../../foundation/validate/payload.ts';
import {
  rpcBoolean,
  rpcObject,
  rpcOptional,
  rpcString,
} from '../../../../foundation/validate/rpcValidator.ts';
import { parseSendPromptArgs } from '../../../../contracts/coordinator/sendPromptArgs.ts';
import { agentId, nonEmptyText } from '../../../../foundation/validate/namedValidators.ts';
import { AgentStateMethods } from '../../../../proto/duzaziru/v1/agent_state_pb.js';
import { AgentsMethods } from '../../../../proto/duzaziru/v1/agents_pb.js';
import { serviceOf } from '../../../../proto/serviceOf.ts';
import { isConnectError } from '../../../accounts/backend/connectErrors.ts';
import type { ServerRequests } from '../../../hostArea.ts';
import { botClient } from '../../clients/botClient.ts';
import { checkedArgs } from './actionFailure.ts';
import { chatTurns } from './chatTurns.ts';
import { sendPrompt } from './sendPrompt.ts';
import { readSendStatus } from './sendStatus.ts';

const AgentsService = serviceOf('duzaziru.v1.OrvoBotService', AgentsMethods, AgentStateMethods);

const promptArgs = payloadRead('prompt with agentId and clientNonce', parseSendPromptArgs);
const unreadArgs = rpcObject({ id: agentId, isUnread: rpcBoolean() });
const interruptArgs = rpcObject({ id: agentId, sessionId: rpcOptional(rpcString()) });
const deleteArgs = rpcObject({ id: agentId });
const statusArgs = rpcObject({
  agentId,
  clientNonce: nonEmptyText,
  sessionId: rpcOptional(rpcString()),
  taskId: rpcOptional(rpcString()),
});

/** What every conversation with a Bot of the server needs. */
export const agentActions = ({
  clock,
  onDeleted,
}: {
  clock: Clock;
  onDeleted(agentId: string): void;
}): ServerRequests => ({
  sendPrompt: (args, { access }) =>
    sendPrompt(checkedArgs('sendPrompt', promptArgs, args), { access, clock }),
  promptAcceptanceStatus: (args, { access }) =>
    readSendStatus(checkedArgs('promptAcceptanceStatus', statusArgs, args), access),

  async setAgentUnread(args, { access }) {
    const { id, isUnread } = checkedArgs('setAgentUnread', unreadArgs, args);
    const { service, callOptions } = botClient(AgentsService, { access });
    const mark = isUnread ? { markUnread: true } : { markRead: true };
    await service().setOrvoBotAgentClientState({ agentId: id, ...mark }, callOptions);
  },

  async interruptAgentRun(args, { access }) {
    const { id, sessionId } = checkedArgs('interruptAgentRun', interruptArgs, args);
    const { service, callOptions } = chatTurns(access);
    await service().interruptOrvoBotAgentRun({ agentId: id, reason: 'user', sessionId }, callOptions);
  },

  async deleteAgent(args, { access }) {
    const { id } = checkedArgs('deleteAgent', deleteArgs, args);
    const { service, callOptions } = botClient(AgentsService, { access });
    try {
      await service().deleteOrvoBotAgent({ id }, callOptions);
    } catch (error) {
      // Somebody else was faster.
      if (!isConnectError(error, Code.NotFound)) throw error;
    }
    onDeleted(id);
  },
});
