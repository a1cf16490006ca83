import { expect, test } from 'vitest';
import type { TranscriptEntry } from '../../../card-formats/transcriptEntry.ts';
import { dedupeTargetedAsks } from './entryPasses.ts';

const idsOf = (entries: readonly TranscriptEntry[]) => entries.map(({ id }) => id).join(' ');

test('of repeated asks the one that waits stays, for each line of a room', () => {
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
