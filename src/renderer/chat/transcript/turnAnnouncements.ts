import type { TranscriptEntry } from '../../../card-formats/transcriptEntry.ts';

/** What a Bot has said in full. A message that still grows isn't read out yet. */
export const finishedReplies = (entries: readonly TranscriptEntry[]): ReadonlyMap<string, string> =>
  new Map(
    entries.flatMap((entry) =>
      entry.kind === 'send-message' && !entry.streaming && typeof entry.message.content === 'string'
        ? [[entry.id, entry.message.content] as const]
        : [],
    ),
  );

/** What has been said in full since the last look. */
export const newReplies = (
  before: ReadonlyMap<string, string>,
  now: ReadonlyMap<string, string>,
): readonly string[] => [...now].filter(([id]) => !before.has(id)).map(([, reply]) => reply);
