import type { Handle } from '../../foundation/clock.ts';
import type { CoordinatorReport } from '../../contracts/coordinator/control.ts';
import { isWayToBackendLost } from './backendFailures.ts';

/** Notices that the backend is there again, so that nobody waits out a long pause for nothing. */
export interface BackendReturnTracker {
  noteAnswered(): void;
  noteSilence(): void;
  noteFailure(error: unknown): void;
  /** Notes that the backend has answered another call. */
  noteReturn(): void;
  /** The signal fires at the next return. */
  arm(): { signal: AbortSignal } & Handle;
}

export function createBackendReturnTracker(
  report: (report: CoordinatorReport) => void,
): BackendReturnTracker {
  let isDown = false;
  const armed = new Set<AbortController>();
  const noteDown = () => {
    if (!isDown) report({ kind: 'backend-observation', observation: 'down' });
    isDown = true;
  };
  const noteReturn = () => {
    isDown = false;
    for (const waiting of armed) waiting.abort();
  };
  return {
    noteAnswered() {
      // A backend that was well all along fails for another reason, and waiting for that is right.
      if (!isDown) return;
      report({ kind: 'backend-observation', observation: 'back' });
      noteReturn();
    },
    noteSilence: noteDown,
    noteFailure(error) {
      if (isWayToBackendLost(error)) noteDown();
    },
    noteReturn,
    arm() {
      const waiting = new AbortController();
      armed.add(waiting);
      return { signal: waiting.signal, dispose: () => void armed.delete(waiting) };
    },
  };
}
