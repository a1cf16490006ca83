import { clamp } from '../../foundation/clamp.ts';
import type { Clock } from '../../foundation/clock.ts';
import { chatOf, type CommandCall, checkedCommands, type GatewayCommands } from '../gateway/command.ts';
import { transcriptStamp } from '../gateway/events.ts';
import type { Habits } from '../parts.ts';
import { textOf } from '../serving/loopback.ts';
import { Refused } from '../world/refused.ts';
import { removeTrays, traysOf } from '../world/trays.ts';
import { rollBack, startFresh } from './conversations.ts';
import { findSend, receivePrompt } from './prompts.ts';

/** What a box answers about its Bots' conversations. */
export function conversationCommands(deps: { clock: Clock; habits: Habits }): GatewayCommands {
  return {
    openAgentTail(call) {
      const page = tail(call);
      call.conversation.account.bots.noteOpened(chatOf(call).agentId);
      return page;
    },
    getAgentTranscriptTail: tail,

    sendPrompt({ conversation, args, afterReply }) {
      const receipt = receivePrompt(promptOf(args), conversation, deps.clock);
      if (receipt.kind === 'refused') throw new Refused('invalid', receipt.message, receipt.failureCode);
      if (receipt.kind === 'accepted') {
        if (deps.habits.echoesAfterReply) afterReply(receipt.begin);
        else receipt.begin();
      }
      return { accepted: true };
    },
    ...plainCommands,
  };
}

const plainCommands = checkedCommands({
  interruptAgentRun({ id, sessionId }, { conversation }) {
    conversation.turns.interrupt(id, sessionId);
  },
  promptAcceptanceStatus(asked, { account }) {
    const send = findSend(account, asked);
    if (!send) return { outcome: 'not-found' };
    const { acceptedAtMs, echoEntryId } = send;
    return {
      outcome: 'found',
      record: { status: 'accepted', echoEntryId, acceptedAtMs, rejectionCode: null },
    };
  },
  startFreshConversation({ id, sessionId = '' }, { conversation }) {
    startFresh(conversation, id, sessionId);
    return null;
  },
  rollBackConversation({ id, sessionId = '' }, { conversation }) {
    rollBack(conversation, id, sessionId);
    return null;
  },
  getTrays: (_, { account }) => traysOf(account),
  dismissTray({ id }, { account }) {
    removeTrays(account, (tray) => tray.id === id);
    return null;
  },
  clearTrays(_, { account }) {
    removeTrays(account, () => true);
    return null;
  },
});

const LONGEST_PAGE = 500;

function tail(call: CommandCall) {
  const { agentId, sessionId } = chatOf(call);
  const { account } = call.conversation;
  account.bots.require(agentId);
  const { limit, beforeSeq } = call.args;
  const transcript = account.transcript(agentId, sessionId);
  const { entries, older } = transcript.page({
    limit: typeof limit === 'number' ? clamp(limit, 1, LONGEST_PAGE) : 50,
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
    throw new Refused('invalid', 'sendPrompt needs agentId, prompt and clientNonce.');
  const texts = (value: unknown) => (Array.isArray(value) ? value.map(textOf) : []);
  return {
    agentId: args.agentId,
    sessionId: textOf(args.sessionId),
    taskId: textOf(args.taskId) || undefined,
    machineId: textOf(args.machineId) || undefined,
    clientNonce,
    text: args.prompt,
    richText: textOf(args.richText),
    replyToId: textOf(args.replyToId),
    replyQuote: textOf(args.replyQuote),
    attachmentPaths: texts(args.attachmentPaths),
    attachmentNames: texts(args.attachmentNames),
  };
}
