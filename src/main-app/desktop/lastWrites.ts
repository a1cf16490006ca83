import type { Clock } from '../../foundation/clock.ts';
import type { Stop } from '../../foundation/ports/listeners.ts';
import { createDelayPolicy } from '../../foundation/timing/delay.ts';

/** A page that hangs must not keep its window open, or the app alive. */
const LONGEST_WAIT_MS = 3_000;

export interface LastWritesDeps<Window> {
  clock: Clock;
  tellPage(window: Window): void;
  /** Tells when the window's page has nothing more to say, as when the browser ends with the computer's session. */
  whenPageEnds(window: Window, fn: () => void): Stop;
}

/** A window stores what was typed a moment ago before it closes, since nobody would wait for that afterwards. */
export function createLastWrites<Window extends { destroy(): void }>(deps: LastWritesDeps<Window>) {
  const { clock, tellPage, whenPageEnds } = deps;
  const awaited = new Map<Window | null, PromiseWithResolvers<void>>();

  async function collect(window: Window): Promise<void> {
    const running = awaited.get(window);
    if (running) return running.promise;
    const answer = Promise.withResolvers<void>();
    awaited.set(window, answer);
    const limit = createDelayPolicy({ name: 'tamb-last-writes', delayMs: LONGEST_WAIT_MS, clock }).arm(
      answer.resolve,
    );
    const stopWatching = whenPageEnds(window, answer.resolve);
    tellPage(window);
    await answer.promise;
    stopWatching();
    limit.dispose();
    awaited.delete(window);
  }

  return {
    collect,
    /** For a close that was asked for, and refused for the moment. */
    closeAfterWrites: (window: Window): void => void collect(window).then(() => window.destroy()),
    noteDone: (window: Window | null): void => awaited.get(window)?.resolve(),
  };
}
