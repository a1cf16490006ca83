import type { BoxHostPhase } from '../../../contracts/host/boxState.ts';

/** How far the box has woken up. `following`: something other than the preview asked for that. */
export type SleepStage = 'requested' | 'resuming' | 'following' | 'failed' | 'idle';

export function nextSleepStage(
  stage: SleepStage,
  { hostPhase, isWakeFailed }: { hostPhase: BoxHostPhase; isWakeFailed: boolean },
): SleepStage {
  const hasFailed = isWakeFailed && hostPhase !== 'waking';
  const isAsleep = hostPhase === 'asleep';
  switch (stage) {
    case 'requested':
      return hasFailed ? 'failed' : isAsleep ? 'requested' : 'resuming';
    case 'resuming':
      return hasFailed ? 'failed' : isAsleep ? 'idle' : 'resuming';
    case 'following':
      return isAsleep ? 'idle' : 'following';
    case 'failed':
    case 'idle':
      return hostPhase === 'waking' ? 'following' : stage;
  }
}
