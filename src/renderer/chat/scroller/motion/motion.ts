import type { ScrollerCore } from '../core.ts';
import type { ScrollRequest } from '../frame/types.ts';
import type { ScrollingState } from '../input/scrollingState.ts';
import { createNavigator, type Navigator } from './navigator.ts';
import { createScrollWriter, type MotionPath, type ScrollWriter } from './scrollWriter.ts';
import { createSmoothFollow, type SmoothFollow } from './smoothFollow.ts';

/** Everything that moves the view. */
export interface Motion {
  writer: ScrollWriter;
  follow: SmoothFollow;
  navigator: Navigator;
  runningPath(): MotionPath | undefined;
  apply(request: ScrollRequest): void;
}

export function createMotion(core: ScrollerCore, scrolling: ScrollingState): Motion {
  const writer = createScrollWriter(core);
  const follow: SmoothFollow = createSmoothFollow(core, writer, () => navigator);
  const navigator: Navigator = createNavigator(core, follow, scrolling);
  return {
    writer,
    follow,
    navigator,
    runningPath: () => follow.spring ?? writer.nativeFollow,
    apply({ kind, targetScrollTopPx }) {
      if (kind === 'smooth') return follow.applySmoothFollow(targetScrollTopPx);
      if (kind === 'native') return writer.applyNativeFollow(targetScrollTopPx);
      follow.cancelFollowUnlessNavigating();
      writer.applyCorrection(targetScrollTopPx);
    },
  };
}
