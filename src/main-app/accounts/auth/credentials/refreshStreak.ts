import { createRetryPolicy } from '../../../../foundation/timing/retry.ts';
import type { AuthContext } from '../authContext.ts';
import { reportSessionEvent } from '../reports/sessionEvents.ts';
import type { RefreshFailure } from './refreshRequest.ts';

/** Follows the failed refreshes of a signed-in session, and spares a backend that goes on answering with errors. */
export interface RefreshStreak {
  isPaused(): boolean;
  noteFailure(failure: RefreshFailure, accessToken: string): void;
  noteSettled(accessToken: string): void;
}

const ANSWERED_BEFORE_PAUSE = 3;

export function createRefreshStreak({
  clock,
  session,
  telemetry,
}: Pick<AuthContext, 'clock' | 'session' | 'telemetry'>): RefreshStreak {
  const pauses = createRetryPolicy({
    name: 'mivren-auth-refresh-pause',
    mode: 'until-signal',
    initialDelayMs: 5000,
    maxDelayMs: 300_000,
    clock,
  });
  let streak: {
    turn: number;
    count: number;
    answered: number;
    startedAt: number;
    pausedUntil: number;
  } | null = null;
  const current = () => (streak?.turn === session.turn ? streak : null);

  return {
    isPaused: () => clock.monotonicNow() < (current()?.pausedUntil ?? 0),
    noteFailure(failure, accessToken) {
      const now = clock.monotonicNow();
      if (!current()) reportSessionEvent(telemetry, { kind: 'refresh_failed', failure }, accessToken);
      const known = current() ?? {
        turn: session.turn,
        count: 0,
        answered: 0,
        startedAt: now,
        pausedUntil: 0,
      };
      known.count++;
      streak = known;
      if (failure.kind === 'network') return;
      known.answered++;
      if (known.answered < ANSWERED_BEFORE_PAUSE) return;
      const wait = pauses.schedule(known.answered - ANSWERED_BEFORE_PAUSE + 1);
      wait.dispose();
      known.pausedUntil = now + wait.delayMs;
    },
    noteSettled(accessToken) {
      const ended = current();
      streak = null;
      if (!ended) return;
      const degradedMs = clock.monotonicNow() - ended.startedAt;
      const event = { kind: 'refresh_recovered', consecutiveFailures: ended.count, degradedMs } as const;
      reportSessionEvent(telemetry, event, accessToken);
    },
  };
}
