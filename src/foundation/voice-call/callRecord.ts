import { agentId, choice, nonEmptyText, number, text } from '../validate/namedValidators.ts';
import { type Checked, rpcArray, rpcNullable, rpcObject, rpcOptional } from '../validate/rpcValidator.ts';

/** What is kept of a call. Until it has ended, it has no `endedAtMs`. */
export const voiceCallRecord = rpcObject({
  callId: nonEmptyText,
  agentId,
  sessionId: text,
  startedAtMs: number,
  endedAtMs: rpcOptional(number),
  ending: rpcOptional(choice('hung-up', 'disconnected', 'failed')),
  turns: rpcArray(rpcObject({ id: text, speaker: choice('user', 'assistant'), text, atMs: number })),
  /** Tasks for the Bot, and news from it. */
  nudges: rpcArray(
    rpcObject({
      id: text,
      request: text,
      atMs: number,
      direction: choice('to-main', 'to-voice'),
      answer: rpcNullable(text),
      answeredAtMs: rpcNullable(number),
    }),
  ),
  toolCalls: rpcArray(rpcObject({ callId: text, name: text, atMs: number })),
  realtimeConversationId: rpcOptional(text),
  /**
   * Added where the record is kept: the Bot's turn after the call, and the time from which nothing changes any more.
   */
  agentRequestId: rpcOptional(text),
  settledAtMs: rpcOptional(number),
});
export type VoiceCallRecord = Checked<typeof voiceCallRecord>;
