import type { Clock } from '../../foundation/clock.ts';
import { type CommandCall, type GatewayCommands, GatewayRefused, threadOf } from '../gateway/command.ts';
import { transcriptStamp } from '../gateway/events.ts';
import type { Habits } from '../parts.ts';
import { textOf } from '../serving/loopback.ts';
import { rollBack, startFresh } from './conversations.ts';
import { findSend, receivePrompt } from './prompts.ts';

/** What a box answers about its Bots' conversations. */
export function conversationCommands(deps: { clock: Clock; habits: Habits }): GatewayCommands {
  return {
    openAgentTail(call) {
      const page = tail(call);
      call.conversation.account.bots.noteViewed(threadOf(call).agentId, true);
      call.conversation.account.bots.markRead(threadOf(call).agentId);
      return page;
    },
    getAgentTranscriptTail: tail,

    sendPrompt({ conversation, args, afterReply }) {
      const receipt = receivePrompt(promptOf(args), conversation, deps.clock);
      if (receipt.kind === 'refused') throw new GatewayRefused(receipt.message, receipt.failureCode);
      if (receipt.kind === 'accepted') {
        if (deps.habits.echoesAfterReply) afterReply(receipt.begin);
        else receipt.begin();
      }
      return { accepted: true };
    },
    promptAcceptanceStatus({ conversation, args }) {
      const send = findSend(conversation.account, textOf(args.clientNonce));
      if (!send) return { outcome: 'not-found' };
      const { acceptedAtMs, echoEntryId } = send;
      return {
        outcome: 'found',
        record: { status: 'accepted', echoEntryId, acceptedAtMs, rejectionCode: null },
      };
    },
    seedConversationName: () => ({ outcome: 'seeded' }),

    interruptAgentRun(call) {
      const { agentId, sessionId } = threadOf(call);
      call.conversation.turns.interrupt(agentId, sessionId);
    },
    startFreshConversation(call) {
      const { agentId, sessionId } = threadOf(call);
      startFresh(call.conversation, agentId, sessionId);
    },
    rollBackConversation(call) {
      const { agentId, sessionId } = threadOf(call);
      rollBack(call.conversation, agentId, sessionId);
    },
  };
}

const LONGEST_PAGE = 500;

function tail(call: CommandCall) {
  const { agentId, sessionId } = threadOf(call);
  const { account } = call.conversation;
  if (!account.bots.find(agentId)) throw new GatewayRefused(`There is no Bot ${agentId}.`);
  const { limit, beforeSeq } = call.args;
  const transcript = account.transcript(agentId, sessionId);
  const { entries, older } = transcript.page({
    limit: typeof limit === 'number' ? Math.min(Math.max(1, limit), LONGEST_PAGE) : 50,
    ...(typeof beforeSeq === 'number' && { beforeSeq }),
  });
  return {
    entries,
    ...(older && { nextBeforeSeq: entries[0]?.seq, precedingTimestampMs: older.timestampMs }),
    ordered: transcriptStamp(transcript, call.run),
  };
}

function promptOf(args: Record<string, unknown>) {
  const clientNonce = textOf(args.clientNonce);
  if (clientNonce === '' || typeof args.prompt !== 'string' || typeof args.agentId !== 'string')
    throw new GatewayRefused('sendPrompt needs agentId, prompt and clientNonce.');
  const texts = (value: unknown) => (Array.isArray(value) ? value.map(textOf) : []);
  return {
    agentId: args.agentId,
    sessionId: textOf(args.sessionId),
    clientNonce,
    text: args.prompt,
    richText: textOf(args.richText),
    replyToId: textOf(args.replyToId),
    replyQuote: textOf(args.replyQuote),
    attachmentPaths: texts(args.attachmentPaths),
    attachmentNames: texts(args.attachmentNames),
  };
}
