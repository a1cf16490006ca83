import type { Script } from '../scripted-bot/turn.ts';
import type { CloudAccount } from '../world/accounts.ts';
import { Refused } from '../world/refused.ts';
import type { Entry } from '../world/transcript.ts';
import { changeEntry, type EntryPlace } from './changeEntry.ts';

export interface Reaction {
  emoji: string;
  /** "me" is the Bot's owner; other people go by their `authId`. */
  by: string;
  name?: string;
}

const reactionsOf = (entry: Entry) => (entry.reactions ?? []) as Reaction[];

/** A person has one reaction to a message: another emoji takes its place, and the same one takes it away. */
export function toggleReaction(account: CloudAccount, place: EntryPlace, emoji: string): void {
  if (!/[\p{Extended_Pictographic}\p{Regional_Indicator}\u20e3]/u.test(emoji))
    throw new Refused('invalid', 'A reaction is an emoji.', 'reaction/invalid-emoji');
  const me = account.bots.find(place.agentId)?.owner
    ? { by: account.identity.authId, name: account.identity.firstName }
    : { by: 'me' };
  changeEntry(account, place, ['message', 'send-message', 'user-attachment'], (entry) => {
    const held = reactionsOf(entry);
    const others = held.filter(({ by }) => by !== me.by);
    const isTakenBack = held.some((reaction) => reaction.by === me.by && reaction.emoji === emoji);
    return { reactions: isTakenBack ? others : [...others, { emoji, ...me }] };
  });
}

/** The Bot reacts to the prompt. */
export const react: Script = async ({ prompt, rest, speaker, transcript, wait }) => {
  await wait(400);
  const entry = transcript.find(prompt.entry.id) ?? prompt.entry;
  const reaction: Reaction = { emoji: rest || '👍', by: speaker.id, name: speaker.name };
  transcript.update(entry.id, { reactions: [...reactionsOf(entry), reaction] });
};
