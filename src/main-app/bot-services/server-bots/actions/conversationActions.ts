import { parseSendPromptArgs } from '../../../../contracts/coordinator/sendPromptArgs.ts';
import type { Clock } from '../../../../foundation/clock.ts';
import { payloadRead } from '../../../../foundation/validate/payload.ts';
import type { ServerRequests } from '../../../hostArea.ts';
import { checkedArgs } from './actionFailure.ts';
import { chatTurnsClient } from './chatTurns.ts';
import { checkedRequests } from './checkedRequests.ts';
import { handBackActions } from './handBack.ts';
import { sendPrompt } from './sendPrompt.ts';
import { readSendStatus } from './sendStatus.ts';

const promptArgs = payloadRead('prompt with agentId and clientNonce', parseSendPromptArgs);

/** What every conversation with a Bot of the server needs. */
export const conversationActions = ({ clock }: { clock: Clock }): ServerRequests => ({
  sendPrompt: (args, { access }) =>
    sendPrompt(checkedArgs('sendPrompt', promptArgs, args), { access, clock }),
  ...handBackActions,
  ...checkedRequests({
    promptAcceptanceStatus: (sent, { access }) => readSendStatus(sent, { access, clock }),
    async interruptAgentRun({ id, sessionId }, { access }) {
      const { service, callOptions } = chatTurnsClient(access);
      await service().interruptOrvoBotAgentRun({ agentId: id, reason: 'user', sessionId }, callOptions);
    },
    async startFreshConversation({ id, sessionId }, { access }) {
      const { service, callOptions } = chatTurnsClient(access);
      await service().startFreshOrvoBotConversation({ agentId: id, sessionId }, callOptions);
      return null;
    },
    async rollBackConversation({ id, sessionId }, { access }) {
      const { service, callOptions } = chatTurnsClient(access);
      await service().rollBackOrvoBotConversation({ agentId: id, sessionId }, callOptions);
      return null;
    },
  }),
});
