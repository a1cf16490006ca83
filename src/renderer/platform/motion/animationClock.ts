import { type Clock, realClock } from '../../../foundation/clock.ts';

/** One time base for every looping animation of a page, so that those that belong together run in step. */
export interface AnimationClock {
  /** The same for everything that asks in one task. */
  getSharedTimestampMs(): number;
  /** Calls back at once, and again whenever the page returns from the background. */
  subscribeAndSync(sync: (timestampMs: number) => void): () => void;
}

export function createAnimationClock(clock: Pick<Clock, 'now'> = realClock): AnimationClock {
  const subscribers = new Set<{ sync: (timestampMs: number) => void }>();
  let sharedTimestampMs: number | null = null;
  let pendingFrame: number | null = null;
  let removeGlobalListeners: (() => void) | null = null;

  const getSharedTimestampMs = () => {
    if (sharedTimestampMs === null) {
      sharedTimestampMs = clock.now();
      queueMicrotask(() => {
        sharedTimestampMs = null;
      });
    }
    return sharedTimestampMs;
  };

  const emitCurrentSync = () => {
    pendingFrame = null;
    const timestampMs = getSharedTimestampMs();
    for (const { sync } of [...subscribers]) sync(timestampMs);
  };

  const scheduleResync = () => {
    if (typeof requestAnimationFrame === 'undefined') emitCurrentSync();
    else pendingFrame ??= requestAnimationFrame(emitCurrentSync);
  };

  const handleVisibilityChange = () => {
    if (document.visibilityState === 'visible') scheduleResync();
  };

  const ensureGlobalSyncListeners = () => {
    if (removeGlobalListeners || typeof window === 'undefined' || typeof document === 'undefined') return;
    window.addEventListener('pageshow', scheduleResync);
    document.addEventListener('visibilitychange', handleVisibilityChange);
    removeGlobalListeners = () => {
      window.removeEventListener('pageshow', scheduleResync);
      document.removeEventListener('visibilitychange', handleVisibilityChange);
      if (pendingFrame !== null) cancelAnimationFrame(pendingFrame);
      pendingFrame = null;
      removeGlobalListeners = null;
    };
  };

  return {
    getSharedTimestampMs,
    subscribeAndSync(sync) {
      ensureGlobalSyncListeners();
      const subscriber = { sync };
      subscribers.add(subscriber);
      sync(getSharedTimestampMs());
      return () => {
        subscribers.delete(subscriber);
        if (subscribers.size === 0) removeGlobalListeners?.();
      };
    },
  };
}

export const animationClock: AnimationClock = createAnimationClock();
