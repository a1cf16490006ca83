import type { HandlerContext } from '@connectrpc/connect';
import type { Clock } from '../../foundation/clock.ts';
import {
  ChatTurnsMethods,
  OrvoBotSendStatus,
  OrvoBotUserMessageDelivery,
} from '../../proto/duzaziru/v1/chat_turns_pb.js';
import { backendMethods, callerOf } from '../backend/methods.ts';
import { hostOfRoom } from '../world/accounts.ts';
import { type Conversation, type Conversations, rollBack, startFresh } from './conversations.ts';
import { findSend, receivePrompt } from './prompts.ts';

/** The same conversations, for Bots that live on the server. */
export const chatTurnMethods = (deps: { conversations: Conversations; clock: Clock }) => {
  /** The turns of a group chat's Bots belong to its host, whoever has written. */
  const conversationOf = (context: HandlerContext, agentId: string): Conversation => {
    const account = callerOf(context);
    const bot = account.bots.find(agentId);
    const host = bot?.memberIds ? hostOfRoom(account, bot) : account;
    return { account, turns: deps.conversations.of(host).turns };
  };
  return backendMethods('OrvoBotService', ChatTurnsMethods, {
    sendOrvoBotUserMessage(request, context) {
      const prompt = { ...request, clientNonce: request.messageId };
      const receipt = receivePrompt(prompt, conversationOf(context, request.agentId), deps.clock);
      if (receipt.kind === 'refused') {
        const { failureCode, message } = receipt;
        return { delivery: OrvoBotUserMessageDelivery.REFUSED, refusal: { failureCode, message } };
      }
      if (receipt.kind === 'known')
        return { dispatched: true, delivery: OrvoBotUserMessageDelivery.DUPLICATE };
      receipt.begin();
      return { dispatched: true, delivery: OrvoBotUserMessageDelivery.ACCEPTED_TEMPORAL };
    },
    getOrvoBotSendStatus({ messageId: clientNonce, ...place }, context) {
      const send = findSend(callerOf(context), { ...place, clientNonce });
      if (!send) return { status: OrvoBotSendStatus.NOT_FOUND };
      return {
        status: OrvoBotSendStatus.ACCEPTED,
        acceptedAtMs: BigInt(send.acceptedAtMs),
        ...(send.echoEntryId && { echoEntryId: send.echoEntryId }),
      };
    },
    interruptOrvoBotAgentRun({ agentId, sessionId }, context) {
      const { turns } = conversationOf(context, agentId);
      return { hadActiveRun: turns.interrupt(agentId, sessionId) };
    },
    startFreshOrvoBotConversation({ agentId, sessionId = '' }, context) {
      startFresh(conversationOf(context, agentId), agentId, sessionId);
      return {};
    },
    rollBackOrvoBotConversation({ agentId, sessionId = '' }, context) {
      rollBack(conversationOf(context, agentId), agentId, sessionId);
      return {};
    },
  });
};
