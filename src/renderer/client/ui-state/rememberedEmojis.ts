import { withMember } from '../../../foundation/withMember.ts';

const RECENTS_LIMIT = 36;
const PINNED_LIMIT = 8;

/** The emojis that the picker offers first. */
export interface EmojiChoices {
  /** Newest first. */
  emojiRecents: readonly string[];
  /** In the order in which they were pinned. */
  pinnedEmojiIds: readonly string[];
}

export const emojiChoicesOf = (recents: readonly string[], pinned: readonly string[]): EmojiChoices => ({
  emojiRecents: recents.slice(0, RECENTS_LIMIT),
  pinnedEmojiIds: [...new Set(pinned)].filter(Boolean).slice(0, PINNED_LIMIT),
});

export const withRecentEmoji = ({ emojiRecents }: EmojiChoices, id: string) => ({
  emojiRecents: [...new Set([id, ...emojiRecents])].slice(0, RECENTS_LIMIT),
});

/** When the list is full, the new emoji takes the place of the oldest. */
export const withPinnedEmoji = ({ pinnedEmojiIds }: EmojiChoices, id: string, isPinned: boolean) => ({
  pinnedEmojiIds: withMember(pinnedEmojiIds, id, isPinned).slice(-PINNED_LIMIT),
});
