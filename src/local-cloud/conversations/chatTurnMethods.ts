import type { Clock } from '../../foundation/clock.ts';
import {
  ChatTurnsMethods,
  OrvoBotSendStatus,
  OrvoBotUserMessageDelivery,
} from '../../proto/duzaziru/v1/chat_turns_pb.js';
import { backendMethods, callerOf } from '../backend/methods.ts';
import { type Conversations, rollBack, startFresh } from './conversations.ts';
import { findSend, receivePrompt } from './prompts.ts';

/** The same conversations, for Bots that live on the server. */
export const chatTurnMethods = (deps: { conversations: Conversations; clock: Clock }) =>
  backendMethods('OrvoBotService', ChatTurnsMethods, {
    sendOrvoBotUserMessage(request, context) {
      const prompt = { ...request, clientNonce: request.messageId };
      const receipt = receivePrompt(prompt, deps.conversations.of(callerOf(context)), deps.clock);
      if (receipt.kind === 'refused') {
        const { failureCode, message } = receipt;
        return { delivery: OrvoBotUserMessageDelivery.REFUSED, refusal: { failureCode, message } };
      }
      if (receipt.kind === 'known')
        return { dispatched: true, delivery: OrvoBotUserMessageDelivery.DUPLICATE };
      receipt.begin();
      return { dispatched: true, delivery: OrvoBotUserMessageDelivery.ACCEPTED_TEMPORAL };
    },
    getOrvoBotSendStatus({ messageId }, context) {
      const send = findSend(callerOf(context), messageId);
      if (!send) return { status: OrvoBotSendStatus.NOT_FOUND };
      return {
        status: OrvoBotSendStatus.ACCEPTED,
        acceptedAtMs: BigInt(send.acceptedAtMs),
        ...(send.echoEntryId && { echoEntryId: send.echoEntryId }),
      };
    },
    interruptOrvoBotAgentRun({ agentId, sessionId = '' }, context) {
      const { turns } = deps.conversations.of(callerOf(context));
      return { hadActiveRun: turns.interrupt(agentId, sessionId) };
    },
    startFreshOrvoBotConversation({ agentId, sessionId = '' }, context) {
      startFresh(deps.conversations.of(callerOf(context)), agentId, sessionId);
      return {};
    },
    rollBackOrvoBotConversation({ agentId, sessionId = '' }, context) {
      rollBack(deps.conversations.of(callerOf(context)), agentId, sessionId);
      return {};
    },
  });
