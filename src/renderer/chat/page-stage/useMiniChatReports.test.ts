import { expect, test } from 'vitest';
import type { TranscriptEntry } from '../../../card-formats/transcriptEntry.ts';
import { repliesSince } from './useMiniChatReports.ts';

const entries = [
  'message 1',
  'send-message 2',
  'notice 3',
  'send-message 4',
  'message 5',
  'send-message 6',
].map((entry) => {
  const [kind, id] = entry.split(' ');
  return { kind, id } as TranscriptEntry;
});

test.each([
  ['1', 3],
  ['4', 1],
  ['6', 0],
  // The entry was cut off, or the chat was empty: nobody can tell what is new.
  ['gone', 0],
  [undefined, 0],
])('after entry %s the Bot has replied %i times', (seenId, count) => {
  expect(repliesSince(entries, seenId)).toBe(count);
});
