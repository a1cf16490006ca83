import type { CLIENT_RESTORE_STAGES } from '../../../contracts/host/reportValues.ts';
import type { Clock } from '../../../foundation/clock.ts';
import { errorClassOf } from '../../../foundation/errors/errorText.ts';
import { createDelayPolicy } from '../../../foundation/timing/delay.ts';
import type { Reports } from '../telemetry/reports.ts';

type RestoreStage = (typeof CLIENT_RESTORE_STAGES)[number];

/** One restore of an account. Unless it ends in time, it is reported as stuck. */
export interface WatchedRestore {
  markStage(stage: RestoreStage): void;
  reportFailed(error: unknown): void;
  end(): void;
}

export interface RestoreReport {
  begin(generation: number): WatchedRestore;
}

const STUCK_AFTER_MS = 30_000;

/** Ships one report at most: whatever broke the first restore will break the next ones too. */
export function createRestoreReport({
  clock,
  ship,
}: {
  clock: Clock;
  ship: Reports['reportClientFailure'];
}): RestoreReport {
  const patience = createDelayPolicy({ name: 'client-restore-stuck', delayMs: STUCK_AFTER_MS, clock });
  let hasShipped = false;
  return {
    begin(generation) {
      const beganAtMs = clock.monotonicNow();
      let stage: RestoreStage = 'none';
      const report = (end: { outcome: 'stuck' } | { outcome: 'failed'; errorClass: string }) => {
        if (hasShipped) return;
        hasShipped = true;
        const elapsedMs = Math.round(clock.monotonicNow() - beganAtMs);
        ship({ kind: 'client_restore', ...end, stage, generation, elapsedMs });
      };
      const timer = patience.arm(() => report({ outcome: 'stuck' }));
      return {
        markStage(reached) {
          stage = reached;
        },
        reportFailed: (error) => report({ outcome: 'failed', errorClass: errorClassOf(error) }),
        end: () => timer.dispose(),
      };
    },
  };
}
