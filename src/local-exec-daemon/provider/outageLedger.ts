import type { Clock } from '../../foundation/clock.ts';
import { errorLogTag } from '../../foundation/errors/errorText.ts';
import type { WatchEnd, WatchEndReason } from './watch.ts';

/** A stretch in which the backend couldn't tell this computer of requests. */
export interface WatchOutage {
  firstCause: string;
  lastCause: string;
  durationMs: number;
  attempts: number;
  /** Spent on attempts, and without a channel. */
  dialMs: number;
  channelMissingMs: number;
  ends: Partial<Record<WatchEndReason, number>>;
}

export function createOutageLedger(clock: Clock, report: (outage: WatchOutage) => void) {
  let open: { outage: WatchOutage; since: number; dialingSince?: number; missingSince?: number } | undefined;

  /** Books the time up to now. */
  const settle = () => {
    if (!open) return;
    const now = clock.monotonicNow();
    const { outage, since, dialingSince = now, missingSince = now } = open;
    outage.durationMs = Math.round(now - since);
    outage.dialMs += Math.round(now - dialingSince);
    outage.channelMissingMs += Math.round(now - missingSince);
    open = { outage, since };
  };
  const noteCause = (cause: string) => {
    settle();
    const counts = { durationMs: 0, attempts: 0, dialMs: 0, channelMissingMs: 0, ends: {} };
    open ??= { outage: { firstCause: cause, lastCause: cause, ...counts }, since: clock.monotonicNow() };
    open.outage.lastCause = cause;
    return open;
  };

  return {
    noteChannelMissing: () => void (noteCause('channel-missing').missingSince = clock.monotonicNow()),
    noteDial() {
      settle();
      if (!open) return;
      open.outage.attempts++;
      open.dialingSince = clock.monotonicNow();
    },
    noteEnd({ reason, error }: WatchEnd) {
      // A stream that has served its time is no outage.
      if (reason === 'lifetime' && !open) return;
      const { ends } = noteCause(error === undefined ? reason : `${reason} ${errorLogTag(error)}`).outage;
      ends[reason] = (ends[reason] ?? 0) + 1;
    },
    /** The backend answers again, or nobody listens any more. */
    close() {
      settle();
      if (open) report(open.outage);
      open = undefined;
    },
  };
}
