import { type Clock, elapsedMs, realClock } from '../../../foundation/clock.ts';

/** Back or forward. */
export type HistoryDirection = -1 | 1;

/** Each answers whether to navigate. */
export interface HistoryInputTracker {
  consumeMouse(type: 'down' | 'up', direction: HistoryDirection): boolean;
  consumeCommand(direction: HistoryDirection): boolean;
  consumeSwipe(direction: HistoryDirection): boolean;
  consumeGuest(direction: HistoryDirection): boolean;
}

/** For this long after a button was let go, the desktop's own command for the same press may still come. */
const ECHO_MS = 50;

/** One press of a button may reach the host in several ways, and must count once. */
export function createHistoryInputTracker(
  commandsComeInPairs: boolean,
  clock: Clock = realClock,
): HistoryInputTracker {
  const pendingPairs = new Set<HistoryDirection>();
  let held: HistoryDirection | null = null;
  let released: { direction: HistoryDirection; at: number } | null = null;

  const consumeSwipe = (direction: HistoryDirection) => {
    const isHeld = held === direction;
    const isEcho =
      released?.direction === direction && elapsedMs(released.at, clock.monotonicNow()) <= ECHO_MS;
    if (!isHeld) released = null;
    return !isHeld && !isEcho;
  };

  return {
    consumeMouse(type, direction) {
      if (type === 'down') {
        const isNew = held !== direction;
        held = direction;
        released = null;
        return isNew;
      }
      if (held === direction) {
        held = null;
        released = { direction, at: clock.monotonicNow() };
      }
      return false;
    },
    consumeCommand(direction) {
      if (commandsComeInPairs) {
        if (pendingPairs.delete(direction)) return false;
        pendingPairs.add(direction);
      }
      return consumeSwipe(direction);
    },
    consumeSwipe,
    consumeGuest: (direction) => held !== direction && !pendingPairs.has(direction),
  };
}
