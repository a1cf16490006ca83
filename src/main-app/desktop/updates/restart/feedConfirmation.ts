import { MINUTE_MS } from '../../../../foundation/timing/durations.ts';
import { isNewerVersion } from '../versions.ts';

/** What came of the latest question to the feed, and when. */
export type FeedAnswer = { atMs: number } & (
  | { kind: 'answered'; offeredVersion: string | null }
  | { kind: 'failed'; errorClass: string }
);

const RECENT_MS = 5 * MINUTE_MS;

/** `outdated`: a newer build is offered. It couldn't be fetched: otherwise it would have replaced the staged one. */
export type FeedConfirmation =
  { kind: 'confirmed' | 'outdated' | 'withdrawn' | 'stale' } | { kind: 'no-answer'; errorClass: string };

/** Whether the feed still offers the staged build: a bad one is taken back there, and mustn't be installed any more. */
export function confirmByFeed(answer: FeedAnswer | null, version: string, nowMs: number): FeedConfirmation {
  // By the wall clock, which may be set back: the monotonic one stops while the computer sleeps.
  if (!answer || Math.abs(nowMs - answer.atMs) > RECENT_MS) return { kind: 'stale' };
  if (answer.kind === 'failed') return { kind: 'no-answer', errorClass: answer.errorClass };
  const { offeredVersion } = answer;
  if (offeredVersion === version) return { kind: 'confirmed' };
  return {
    kind: offeredVersion !== null && isNewerVersion(offeredVersion, version) ? 'outdated' : 'withdrawn',
  };
}
