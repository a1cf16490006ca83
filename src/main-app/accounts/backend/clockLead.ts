import type { Clock } from '../../../foundation/clock.ts';
import type { BackendAccess } from './backendAccess.ts';

/** Clocks that differ by less count as equal. */
const SLACK_MS = 10_000;
/** The header names whole seconds. */
const SECOND_MS = 1000;

export interface ClockLeadOptions {
  backend: Pick<BackendAccess['backend'], 'backendUrl'>;
  clock: Pick<Clock, 'now'>;
  onChanged(leadMs: number): void;
}

export type ClockLead = ReturnType<typeof createClockLead>;

/**
 * Learns how far this computer's clock is ahead of the backend's from the time that each answer names. It was written
 * between the call and the answer's arrival, so the lead lies in a range, which a slow line only widens. A known lead
 * holds while it is in range. Another takes its place once two answers agree on it, since one alone may be odd.
 */
export function createClockLead({ backend, clock, onChanged }: ClockLeadOptions) {
  let leadMs = 0;
  /** By the last answer alone. */
  let latestMs = 0;

  function note(writtenAtMs: number, sentAtMs: number, arrivedAtMs: number): void {
    const leastMs = sentAtMs - writtenAtMs - SECOND_MS;
    const mostMs = arrivedAtMs - writtenAtMs;
    // The answer names no time, or the clock was set back on the way.
    if (!(leastMs < mostMs)) return;
    const mayBe = (ms: number) => ms > leastMs - SLACK_MS && ms < mostMs + SLACK_MS;
    const likelyMs = [leadMs, 0].find(mayBe) ?? mostMs - SECOND_MS / 2;
    const isAgreed = Math.abs(likelyMs - latestMs) < SLACK_MS;
    latestMs = likelyMs;
    if (likelyMs === leadMs || !isAgreed) return;
    leadMs = likelyMs;
    onChanged(leadMs);
  }

  return {
    getMs: () => leadMs,
    /** The backend's time by its last answer alone, for judging what has come with that answer. */
    backendNow: () => clock.now() - latestMs,
    /** What this computer's clock shows at a time of the backend's. */
    localTimeOf: (backendMs: number) => backendMs + latestMs,
    /** Wraps `fetch` to learn the time from the answers of the backend, or of a service beside it. */
    listenTo:
      (fetch: typeof globalThis.fetch, serviceUrl = backend.backendUrl): typeof globalThis.fetch =>
      async (input, init) => {
        const sentAtMs = clock.now();
        const response = await fetch(input, init);
        const { headers } = response;
        // A cache repeats an old time, and an error may come from a proxy. A 401 counts all the same: once the token
        // has expired unnoticed because the clock was set, there are no other answers.
        const isFromService = response.ok || response.status === 401;
        if (isFromService && !Number(headers.get('age')) && response.url.startsWith(serviceUrl))
          note(Date.parse(headers.get('date') ?? ''), sentAtMs, clock.now());
        return response;
      },
  };
}
