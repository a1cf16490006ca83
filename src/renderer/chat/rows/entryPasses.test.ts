import { expect, test } from 'vitest';
import type { TranscriptEntry } from '../../../card-formats/transcriptEntry.ts';
import { dedupeTargetedAsks, placeReplies } from './entryPasses.ts';

const idsOf = (entries: readonly TranscriptEntry[]) => entries.map(({ id }) => id).join(' ');

test('of repeated asks, each line of a room keeps the pending one', () => {
  const ask = (id: string, status: string, roomLineId: string): TranscriptEntry => ({
    id,
    kind: 'send-message',
    message: { type: 'connector-grant', ask: { serverId: 's', status } },
    targeted: { forUser: { authId: 'ada' }, roomLineId },
  });
  const kept = dedupeTargetedAsks([
    ask('a', 'pending', '1'),
    ask('b', 'expired', '1'),
    ask('c', 'pending', '2'),
  ]);
  expect(idsOf(kept)).toBe('a c');
  expect(dedupeTargetedAsks(kept)).toBe(kept);
});

test('replies are placed after their entry in their own order, and wait if it is missing', () => {
  const said = (id: string, replyTo?: string): TranscriptEntry => ({
    id,
    kind: 'message',
    content: '',
    replyTo,
  });
  const all = [said('a'), said('x', 'gone'), said('b'), said('r1', 'a'), said('stays', 'a'), said('r2', 'a')];
  const placed = placeReplies(all, new Set(['stays']));
  expect([idsOf(placed.entries), idsOf(placed.pending)]).toEqual(['a r1 r2 b stays', 'x']);
  const inPlace = [said('a'), said('r', 'a'), said('b')];
  expect(placeReplies(inPlace, new Set()).entries).toBe(inPlace);
});
