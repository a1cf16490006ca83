import type { BoxHostPhase } from '../../../contracts/host/boxState.ts';

/** How far the waking of the box has come. `following`: somebody else than the preview asked for it. */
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
