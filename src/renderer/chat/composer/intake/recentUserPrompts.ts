import type { TranscriptEntry } from '../../../../card-formats/transcriptEntry.ts';

const MOST_PROMPTS = 5;

/** Each of these says that somebody else wrote it, or that it isn't part of the plain conversation. */
const foreignMarks = [
  'channel',
  'channelSender',
  'author',
  'fromUser',
  'fromAgent',
  'suppressed',
  'branched',
];

/** What the user last wrote in a conversation, oldest first. */
export function recentUserPromptsOf(
  entries: readonly TranscriptEntry[],
  limit: number = MOST_PROMPTS,
): string[] {
  const prompts: string[] = [];
  for (let index = entries.length - 1; index >= 0 && prompts.length < limit; index--) {
    const entry = entries[index];
    if (entry?.kind !== 'message' || entry.role !== 'user' || entry.content.trim() === '') continue;
    if (!foreignMarks.some((mark) => Reflect.get(entry, mark))) prompts.unshift(entry.content);
  }
  return prompts;
}
