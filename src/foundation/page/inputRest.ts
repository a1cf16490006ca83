import { type Clock, elapsedMs, realClock } from '../clock.ts';
import { createListeners, type Stop } from '../ports/listeners.ts';
import { createDelayPolicy } from '../timing/delay.ts';
import { createTimerSlot } from '../timing/timerSlot.ts';

/** Whether the user has left the page alone for a while. */
export interface InputRest {
  isResting(): boolean;
  /** Tells when a rest begins, and when the next input ends it. */
  subscribe(onChange: () => void): Stop;
}

/** @param kinds The events that count as input. */
export function createInputRest({
  name,
  kinds,
  afterMs,
  clock = realClock,
}: {
  name: string;
  kinds: readonly (keyof DocumentEventMap)[];
  afterMs: number;
  clock?: Clock;
}): InputRest {
  const changes = createListeners();
  const timer = createTimerSlot();
  let listening = new AbortController();
  let isResting = false;
  let lastInputAt = 0;

  // A pointer moves hundreds of times a second, so input doesn't restart the timer: once it fires, it checks when the
  // last input came.
  const wait = (delayMs: number) => timer.arm(createDelayPolicy({ name, delayMs, clock }).arm(look));
  function look() {
    const leftMs = afterMs - elapsedMs(lastInputAt, clock.monotonicNow());
    if (leftMs > 0) return wait(leftMs);
    timer.fired();
    isResting = true;
    changes.tell();
  }
  const begin = () => {
    isResting = false;
    lastInputAt = clock.monotonicNow();
    wait(afterMs);
  };
  const onInput = () => {
    lastInputAt = clock.monotonicNow();
    if (!isResting) return;
    begin();
    changes.tell();
  };

  return {
    isResting: () => isResting,
    subscribe(onChange) {
      if (changes.count === 0) {
        listening = new AbortController();
        const options = { capture: true, passive: true, signal: listening.signal };
        for (const kind of kinds) document.addEventListener(kind, onInput, options);
        begin();
      }
      const stop = changes.add(onChange);
      return () => {
        stop();
        if (changes.count > 0) return;
        timer.clear();
        listening.abort();
      };
    },
  };
}
