import { type BackendLine, isCredentialRefusal } from './backendLine.ts';
import type { Hello } from './hello.ts';
import type { ProviderTiming } from './providerTiming.ts';

/** `stall`: it never connected. `silent`: it did, and then the heartbeats stopped. */
export type WatchEndReason = 'error' | 'unauthorized' | 'stall' | 'silent' | 'lifetime' | 'network-change';

export interface WatchEnd {
  reason: WatchEndReason;
  error?: unknown;
  /** Whether anything came after `connected`. */
  wasHeard?: boolean;
}

/**
 * A stream that the backend ends sooner has failed. If that counted as its lifetime, it would be opened again in a
 * tight loop.
 */
const SHORTEST_LIFETIME_MS = 1_000;

export interface WatchOptions {
  hello(): Promise<Hello>;
  presenceToken: string;
  timing: ProviderTiming;
  /** Grows while one watch after the other falls silent. */
  patience: number;
  onAnswer(answer: { hasRequests: boolean }): void;
}

/** One stream on which the backend announces requests. */
export function openWatch(
  line: BackendLine,
  { hello, presenceToken, timing, patience, onAnswer }: WatchOptions,
) {
  const stream = new AbortController();
  let endedFor: WatchEndReason | undefined;
  let eventCount = 0;
  const end = (reason: WatchEndReason) => {
    endedFor ??= reason;
    stream.abort();
  };

  const listen = async (): Promise<WatchEnd> => {
    const openedAt = timing.clock.monotonicNow();
    const silence = timing.silence.arm(() => end(eventCount > 0 ? 'silent' : 'stall'), patience);
    try {
      const request = { ...line.identity, hello: await hello(), presenceToken };
      for await (const { event } of line.client.watchOrvoBotUserComputerRequests(request, {
        signal: stream.signal,
      })) {
        if (endedFor) break;
        silence.kick();
        eventCount++;
        onAnswer({ hasRequests: event.case !== 'heartbeat' || event.value.pendingRequestCount > 0 });
      }
      const hasServed = eventCount > 0 && timing.clock.monotonicNow() - openedAt >= SHORTEST_LIFETIME_MS;
      return { reason: endedFor ?? (hasServed ? 'lifetime' : 'error'), wasHeard: eventCount > 1 };
    } catch (error) {
      if (endedFor) return { reason: endedFor, wasHeard: eventCount > 1 };
      return { reason: isCredentialRefusal(error) ? 'unauthorized' : 'error', error };
    } finally {
      silence.dispose();
      stream.abort();
    }
  };
  return { ended: listen(), end };
}
export type Watch = ReturnType<typeof openWatch>;
