import type { Clock } from '../../../foundation/clock.ts';
import { clamp } from '../../../foundation/clamp.ts';
import { MINUTE_MS } from '../../../foundation/timing/durations.ts';
import { getConnectRetryAfterMs } from '../../accounts/backend/connectErrors.ts';
import type { KestruneClient } from './kestruneClient.ts';

const LEAST_HOLD_MS = 30_000;
const LONGEST_HOLD_MS = 10 * MINUTE_MS;

type Read = KestruneClient['getPullRequestMergeStatus'];

/** Callers at one time share a read of a pull request, and after a failure nobody asks again for a while. */
export function withMergeStatusCache(
  client: KestruneClient,
  clock: Pick<Clock, 'monotonicNow'>,
): KestruneClient {
  const held = new Map<string, { atMs: number; holdMs: number; reply: ReturnType<Read> }>();
  const getPullRequestMergeStatus: Read = (request, options) => {
    const nowMs = clock.monotonicNow();
    for (const [url, { atMs, holdMs }] of held) if (nowMs - atMs >= holdMs) held.delete(url);
    const url = request.prUrl ?? '';
    const known = held.get(url);
    if (known) return known.reply;

    const entry = {
      atMs: nowMs,
      holdMs: Infinity,
      reply: client.getPullRequestMergeStatus(request, options),
    };
    held.set(url, entry);
    entry.reply.then(
      () => held.delete(url),
      (error: unknown) => {
        entry.atMs = clock.monotonicNow();
        entry.holdMs = clamp(getConnectRetryAfterMs(error) ?? 0, LEAST_HOLD_MS, LONGEST_HOLD_MS);
      },
    );
    return entry.reply;
  };
  return { ...client, getPullRequestMergeStatus };
}
