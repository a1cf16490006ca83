import { MINUTE_MS } from '../../foundation/timing/durations.ts';
import {
  OrvoBotMessagingGroupChatAuthor as Author,
  OrvoBotMessagingGroupChatLogState as LogState,
  OrvoBotMessagingGroupLeaveOutcome as Leaving,
  TextingMethods,
} from '../../proto/duzaziru/v1/texting_pb.js';
import { backendMethods, callerOf } from '../backend/methods.ts';

const LINES = [
  { author: Author.MEMBER, member: 'Ines', text: 'Who is cooking on Sunday?' },
  { author: Author.HOST, text: 'Me. Basil, what do I make for six?', omittedBefore: 3 },
  { author: Author.BOT, text: 'A fish stew. It waits well if somebody is late.' },
  { author: Author.MEMBER, member: 'Tomas', text: 'I’ll bring this one', attachments: 1 },
];

/** Every Bot of a phone's group chat has heard the same few lines. */
export const groupChatMethods = backendMethods('OrvoBotService', TextingMethods, {
  getOrvoBotMessagingGroupChatLog({ agentId }, context) {
    const { messagingGroup, createdAtMs } = callerOf(context).bots.require(agentId);
    if (!messagingGroup) return { state: LogState.UNAVAILABLE };
    if (messagingGroup === 'left') return { state: LogState.ENDED, stillInChat: false };
    const timeOf = (index: number) => BigInt(Math.round(createdAtMs) + index * MINUTE_MS);
    return {
      state: LogState.SHOWN,
      lines: LINES.map((line, index) => ({ ...line, timestampMs: timeOf(index) })),
    };
  },
  leaveOrvoBotMessagingGroup({ agentId }, context) {
    const { bots } = callerOf(context);
    if (bots.require(agentId).messagingGroup !== 'joined') return { outcome: Leaving.NOT_IN_GROUP };
    bots.edit(agentId, { messagingGroup: 'left' });
    return { outcome: Leaving.LEFT };
  },
});
