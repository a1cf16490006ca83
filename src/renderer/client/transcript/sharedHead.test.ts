import { expect, test } from 'vitest';
import type { TranscriptEntry } from '../../../card-formats/transcriptEntry.ts';
import { historyOf, transcriptStart } from './history.ts';
import { mergeEntries } from './mergeEntries.ts';
import type { OptimisticSend } from './optimisticSends.ts';
import { sharedHeadLength } from './sharedHead.ts';

const said = (id: string, clientNonce = id): TranscriptEntry => ({
  id,
  kind: 'message',
  content: id,
  timestampMs: 9,
  clientNonce,
});
const historyOfTwo = () => historyOf([said('a'), said('b', 'n')], transcriptStart);

const early: OptimisticSend = {
  nonce: 'f',
  state: { kind: 'failed', atMs: 1 },
  entries: [{ ...said('f'), timestampMs: 1 }],
};

test.each<[string, readonly TranscriptEntry[], ReadonlyMap<string, OptimisticSend>, number]>([
  ['while only the newest entry changes', [said('c2')], new Map(), 2],
  ['once a later attempt has taken the place of an old one', [said('c2'), said('b2', 'n~1')], new Map(), 0],
  ['with a failed send in the midst of it', [said('c2')], new Map([['f', early]]), 0],
])('lists are known to share $3 entries %s', (_, window, overlay, length) => {
  const history = historyOfTwo();
  const before = mergeEntries(history, [said('c1')], new Map());
  expect(sharedHeadLength(before, mergeEntries(history, window, overlay))).toBe(length);
  expect(sharedHeadLength(before, mergeEntries(historyOfTwo(), window, overlay))).toBe(0);
});
