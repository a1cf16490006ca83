import { parseJsonOrUndefined } from '../../../../foundation/validate/json.ts';
import { isUnknownRecord } from '../../../../foundation/validate/records.ts';
import { VoiceCallTranscriptPlacement } from '../../../../foundation/voice-call/transcriptPlacement.ts';

export interface TransferTarget {
  agentId: string;
  name: string;
}

export type Transfer =
  | { kind: 'put-through'; target: TransferTarget; summary: string }
  /** The caller has neither asked for that Bot nor agreed to it. */
  | { kind: 'unasked'; target: TransferTarget }
  | { kind: 'no-such-bot'; asked: string };

/** What a Bot tells the next one when it puts the caller through. */
export interface CallHandoff {
  fromAgentName: string;
  summary: string;
  /** What that Bot is still at work on. */
  openTask: string | null;
}

/** The task's result goes to the chat of the Bot that works on it, never to the next Bot's call. */
export const briefOf = ({ fromAgentName: from, summary, openTask }: CallHandoff): string =>
  [
    `${from} has put them through to you. ${summary}`,
    openTask !== null &&
      `${from} is still at work on this: “${openTask}”. The result will stand in the chat with ${from}.`,
  ]
    .filter(Boolean)
    .join(' ');

const wordsOf = (text: string): string => ` ${VoiceCallTranscriptPlacement.words(text).join(' ')} `;
const textField = (value: unknown): string => (typeof value === 'string' ? value.trim() : '');

/** The model can't transfer a caller by itself: they must have named the Bot, or have answered since it was offered. */
export function resolveTransfer(
  argumentsJson: string,
  of: {
    targets: readonly TransferTarget[];
    callerTexts: readonly string[];
    offeredIds: ReadonlySet<string>;
  },
): Transfer {
  const read = parseJsonOrUndefined(argumentsJson);
  const given = isUnknownRecord(read) ? read : {};
  const asked = textField(given.to);
  const target = of.targets.find(({ name }) => wordsOf(name) === wordsOf(asked));
  if (!target || wordsOf(asked).trim() === '') return { kind: 'no-such-bot', asked };
  const isAsked =
    of.offeredIds.has(target.agentId) ||
    of.callerTexts.some((text) => wordsOf(text).includes(wordsOf(target.name)));
  return isAsked
    ? { kind: 'put-through', target, summary: textField(given.summary) }
    : { kind: 'unasked', target };
}

/** Tells the model why the caller stays. */
export function transferRefusal(
  transfer: Exclude<Transfer, { kind: 'put-through' }>,
  targets: readonly TransferTarget[],
): { error: string; bots: string[] } {
  const bots = targets.map(({ name }) => name);
  return transfer.kind === 'unasked'
    ? { error: `They haven’t asked for ${transfer.target.name}. Offer it, and wait for their answer.`, bots }
    : { error: `There is nobody called ${transfer.asked || 'that'} to put them through to.`, bots };
}

export const announcementOf = ({ name }: TransferTarget) => ({
  output: { status: 'putting through', to: name },
  instructions: `Say in a few words that you are putting them through: “I’ll put you through to ${name}.”`,
});
