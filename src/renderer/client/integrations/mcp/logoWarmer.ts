import type { Clock, Handle } from '../../../../foundation/clock.ts';
import { createDelayPolicy } from '../../../../foundation/timing/delay.ts';

const START_AFTER_MS = 150;
const MOST_AT_ONCE = 8;

/** Loads logos before they are shown, each once, without getting in the way of what the screen waits for. */
export function createLogoWarmer(load: (url: string) => Promise<unknown>, clock: Clock) {
  const seen = new Set<string>();
  let queue: string[] = [];
  let running = 0;
  let generation = 0;
  let start: Handle | null = null;

  const loadNext = () => {
    const startedIn = generation;
    while (running < MOST_AT_ONCE) {
      const url = queue.shift();
      if (url === undefined) return;
      running++;
      const end = () => {
        if (startedIn !== generation) return;
        running--;
        loadNext();
      };
      Promise.try(load, url).then(end, end);
    }
  };
  return {
    warm(urls: readonly string[]) {
      for (const url of urls) {
        if (!url || seen.has(url)) continue;
        seen.add(url);
        queue.push(url);
      }
      if (queue.length === 0 || running > 0) return;
      start ??= createDelayPolicy({ name: 'mcp-logo-warmer', delayMs: START_AFTER_MS, clock }).arm(() => {
        start = null;
        loadNext();
      });
    },
    reset() {
      start?.dispose();
      start = null;
      queue = [];
      seen.clear();
      running = 0;
      generation++;
    },
  };
}
