import type { Clock } from '../../../foundation/clock.ts';
import { createDelayPolicy } from '../../../foundation/timing/delay.ts';
import { createTimerSlot } from '../../../foundation/timing/timerSlot.ts';

export type BackendObservation = 'down' | 'back';

export interface BackendReturn {
  observe(observation: BackendObservation): void;
  dispose(): void;
}

export const BASE_SPACING_MS = 1_000;
export const LONGEST_SPACING_MS = 60_000;

/** Announces that the backend is back. One that comes and goes is announced less and less often. */
export function createBackendReturn({
  onBackendReturn,
  clock,
}: {
  onBackendReturn(): void;
  clock: Clock;
}): BackendReturn {
  let isUp = true;
  let lastAnnouncedAt: number | null = null;
  let spacingMs = BASE_SPACING_MS;
  let isScheduled = false;
  const timer = createTimerSlot();

  const announce = () => {
    timer.fired();
    isScheduled = false;
    if (!isUp) return;
    const now = clock.monotonicNow();
    const isSoon = lastAnnouncedAt !== null && now - lastAnnouncedAt < LONGEST_SPACING_MS;
    spacingMs = isSoon ? Math.min(spacingMs * 2, LONGEST_SPACING_MS) : BASE_SPACING_MS;
    lastAnnouncedAt = now;
    onBackendReturn();
  };

  return {
    observe(observation) {
      const wasUp = isUp;
      isUp = observation === 'back';
      if (!isUp || wasUp || isScheduled) return;
      const delayMs = lastAnnouncedAt === null ? 0 : spacingMs - (clock.monotonicNow() - lastAnnouncedAt);
      if (delayMs <= 0) return announce();
      isScheduled = true;
      timer.arm(createDelayPolicy({ name: 'backend-return', delayMs, clock }).arm(announce));
    },
    dispose: () => void timer.dispose(),
  };
}
