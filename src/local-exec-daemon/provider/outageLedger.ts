import type { Clock, Handle } from '../../foundation/clock.ts';
import { errorLogTag } from '../../foundation/errors/errorText.ts';
import { createDelayPolicy } from '../../foundation/timing/delay.ts';
import type { WatchEnd, WatchEndReason } from './watch.ts';

/** What the loop was doing while nothing happened. */
type Phase = 'dialing' | 'waiting' | 'channel-missing';

/** A stretch in which the backend couldn't tell this computer of requests. */
export interface WatchOutage {
  outcome: 'answered' | 'stopped';
  /** Whether a stream ended, or there had been none since the start. */
  startedBy: 'start' | 'stream-end';
  firstCause: string;
  lastCause: string;
  /** By the wall clock, which also counts a computer's sleep. */
  durationMs: number;
  monotonicMs: number;
  /** How long the stream before it had lasted. */
  lastStreamMs: number;
  attempts: number;
  /** Time spent on attempts, and time without a channel. */
  dialMs: number;
  longestDialMs: number;
  channelMissingMs: number;
  ends: Partial<Record<WatchEndReason, number>>;
  /** How late a timer was at most, by each clock, because the process or the computer stood still. */
  tickLateMaxMs: number;
  tickMonotonicLateMaxMs: number;
  /** The longest time without any event, and its phase. */
  quietMaxMs: number;
  quietPhase: Phase;
}

interface OpenOutage {
  outage: WatchOutage;
  since: number;
  wallSince: number;
  quietSince: number;
  phase: Phase;
  tick?: Handle;
}

const TICK_MS = 5_000;

export function createOutageLedger(clock: Clock, report: (outage: WatchOutage) => void) {
  let open: OpenOutage | undefined;
  let streamSince: number | undefined;
  let lastStreamMs: number | undefined;

  const tickSoon = (opened: OpenOutage) => {
    const [due, wallDue] = [clock.monotonicNow() + TICK_MS, clock.now() + TICK_MS];
    opened.tick = createDelayPolicy({ name: 'outage-tick', delayMs: TICK_MS, clock }).arm(() => {
      const { outage } = opened;
      outage.tickLateMaxMs = Math.max(outage.tickLateMaxMs, Math.round(clock.now() - wallDue));
      const lateMs = Math.round(clock.monotonicNow() - due);
      outage.tickMonotonicLateMaxMs = Math.max(outage.tickMonotonicLateMaxMs, lateMs);
      tickSoon(opened);
    });
  };
  /** Books the time up to now, and goes on to the next phase. */
  const enter = (phase: Phase) => {
    if (!open) return;
    const { outage } = open;
    const now = clock.monotonicNow();
    const quietMs = Math.round(now - open.quietSince);
    if (open.phase === 'dialing') {
      outage.dialMs += quietMs;
      outage.longestDialMs = Math.max(outage.longestDialMs, quietMs);
    }
    if (open.phase === 'channel-missing') outage.channelMissingMs += quietMs;
    if (quietMs > outage.quietMaxMs) Object.assign(outage, { quietMaxMs: quietMs, quietPhase: open.phase });
    outage.monotonicMs = Math.round(now - open.since);
    outage.durationMs = Math.round(clock.now() - open.wallSince);
    Object.assign(open, { phase, quietSince: now });
  };
  const noteCause = (cause: string, phase: Phase): WatchOutage => {
    enter(phase);
    if (!open) {
      const now = clock.monotonicNow();
      const outage: WatchOutage = {
        outcome: 'stopped',
        startedBy: lastStreamMs === undefined ? 'start' : 'stream-end',
        firstCause: cause,
        lastCause: cause,
        durationMs: 0,
        monotonicMs: 0,
        lastStreamMs: lastStreamMs ?? 0,
        attempts: 0,
        dialMs: 0,
        longestDialMs: 0,
        channelMissingMs: 0,
        ends: {},
        tickLateMaxMs: 0,
        tickMonotonicLateMaxMs: 0,
        quietMaxMs: 0,
        quietPhase: phase,
      };
      open = { outage, since: now, wallSince: clock.now(), quietSince: now, phase };
      tickSoon(open);
    }
    open.outage.lastCause = cause;
    return open.outage;
  };
  const close = (outcome: WatchOutage['outcome']) => {
    enter('waiting');
    open?.tick?.dispose();
    if (open) report({ ...open.outage, outcome });
    open = undefined;
  };

  return {
    noteChannelMissing: () => void noteCause('channel-missing', 'channel-missing'),
    noteDial() {
      enter('dialing');
      if (open) open.outage.attempts++;
    },
    noteEnd({ reason, error }: WatchEnd) {
      if (streamSince !== undefined) lastStreamMs = Math.round(clock.monotonicNow() - streamSince);
      streamSince = undefined;
      // A stream that ends after its lifetime is no outage.
      if (reason === 'lifetime' && !open) return;
      const cause = error === undefined ? reason : `${reason} ${errorLogTag(error)}`;
      const { ends } = noteCause(cause, 'waiting');
      ends[reason] = (ends[reason] ?? 0) + 1;
    },
    noteAnswered() {
      streamSince ??= clock.monotonicNow();
      close('answered');
    },
    /** Nobody listens any more. */
    stop: () => close('stopped'),
  };
}
