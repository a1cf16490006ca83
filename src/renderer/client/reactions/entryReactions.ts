import type { TranscriptEntry } from '../../../card-formats/transcriptEntry.ts';
import { isUnknownRecord } from '../../../foundation/validate/records.ts';
import type { ReactionValue, Reactor } from './reactionState.ts';

export interface Reaction {
  emoji: string;
  by: string;
  name?: string;
}

/** The viewer's reaction as this page shows it, while the transcript doesn't yet. */
export interface PendingReaction {
  reactor: Reactor;
  value: ReactionValue;
}

/** A malformed reaction is left out, and the others stay. */
function reactionsOf(entry: TranscriptEntry): Reaction[] {
  const listed: unknown[] = 'reactions' in entry && Array.isArray(entry.reactions) ? entry.reactions : [];
  return listed.flatMap((item) => {
    if (!isUnknownRecord(item)) return [];
    const { emoji, by, name } = item;
    if (typeof emoji !== 'string' || typeof by !== 'string') return [];
    return [{ emoji, by, ...(typeof name === 'string' && { name }) }];
  });
}

export const reactionOf = (entry: TranscriptEntry, reactor: Reactor): ReactionValue =>
  reactionsOf(entry).findLast(({ by }) => reactor.isMine(by))?.emoji ?? null;

export function shownReactionsOf(entry: TranscriptEntry, pending: PendingReaction | undefined): Reaction[] {
  const held = reactionsOf(entry);
  if (!pending || reactionOf(entry, pending.reactor) === pending.value) return held;
  const { reactor, value } = pending;
  const others = held.filter(({ by }) => !reactor.isMine(by));
  return value === null ? others : [...others, { emoji: value, by: reactor.by }];
}
