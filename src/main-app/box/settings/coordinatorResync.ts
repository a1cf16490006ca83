import { type Clock, elapsedMs } from '../../../foundation/clock.ts';
import { attemptSync } from '../../../foundation/attemptSync.ts';
import { reportDesktopEdgeFailure } from '../../../foundation/errors/edgeFailures.ts';

export interface ResyncStep {
  name: string;
  run(): Promise<unknown>;
}

/** Runs every step, whatever becomes of the others, and tells which ones failed. */
export async function runCoordinatorResync({
  steps,
  onCompleted,
  clock,
}: {
  steps: readonly ResyncStep[];
  onCompleted(result: { failedSteps: string[]; durationMs: number }): void;
  clock: Pick<Clock, 'monotonicNow'>;
}): Promise<void> {
  const startedAt = clock.monotonicNow();
  const results = await Promise.allSettled(steps.map(({ run }) => Promise.try(run)));
  const failedSteps = results.flatMap((result, index) => {
    if (result.status === 'fulfilled') return [];
    reportDesktopEdgeFailure('coordinator-resync', 'step', result.reason);
    return steps[index]!.name;
  });
  const durationMs = Math.max(0, Math.round(elapsedMs(startedAt, clock.monotonicNow())));
  const told = attemptSync(() => onCompleted({ failedSteps, durationMs }));
  if (!told.ok) reportDesktopEdgeFailure('coordinator-resync', 'completion-report', told.error);
}
