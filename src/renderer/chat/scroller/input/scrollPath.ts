import type { Stop } from '../../../../foundation/ports/listeners.ts';
import type { ScrollerCore } from '../core.ts';
import { directionOf } from '../layout/viewport.ts';
import type { RowElements } from '../measuring/rowElements.ts';
import type { Motion } from '../motion/motion.ts';
import { GrowClampScroll } from '../pin/growClamp.ts';
import type { ScrollingState } from './scrollingState.ts';
import { observeUserInput } from './frameInput.ts';
import { reduceUserInputState } from './userInput.ts';

export type ScrollPath = ReturnType<typeof createScrollPath>;

/** Routes scroll events into frames. */
export function createScrollPath(
  core: ScrollerCore,
  { writer, navigator }: Motion,
  scrolling: ScrollingState,
  rowElements: RowElements,
) {
  const { env, surface } = core;
  const growClamp = new GrowClampScroll(env, () => core.commitFrame([], 'layout'));
  const isIdle = () => core.navigation.kind === 'idle' && observeUserInput(core).state.kind === 'idle';
  let cancelDeferred: Stop | undefined;
  let scrollInputCount = 0;

  function observeScroll() {
    if (!surface.readable() || writer.absorbEcho()) return;
    const scrollTopPx = surface.readScrollTopPx();
    const viewportHeightPx = surface.readHeightPx();
    const isOwnMotion =
      writer.nativeFollow !== undefined || (!scrolling.isScrolling && writer.isEchoAt(scrollTopPx));
    writer.endNativeFollowAt(scrollTopPx);
    if (core.userInputState.kind === 'pointer-held') scrollInputCount++;
    if (!isOwnMotion) scrolling.scheduleScrollIdle();

    const { viewport } = core.snapshot.geometry;
    const deltaPx = scrollTopPx - viewport.scrollTopPx;
    if (deltaPx !== 0)
      core.userInputState = reduceUserInputState(core.userInputState, {
        kind: 'scroll-direction',
        direction: directionOf(deltaPx),
      });

    if (deltaPx === 0 && viewportHeightPx === viewport.viewportHeightPx) {
      writer.reduce({ kind: 'scroll-observed' });
      navigator.syncNavigationPacer();
    } else if (
      growClamp.owe(core.snapshot, rowElements.outer, { scrollTopPx, viewportHeightPx }, deltaPx, isIdle)
    )
      writer.reduce({ kind: 'scroll-observed' });
    else writer.commitScrollFrame();
  }

  function flushScroll() {
    if (!cancelDeferred) return;
    cancelDeferred();
    cancelDeferred = undefined;
    observeScroll();
  }

  return {
    get scrollInputCount() {
      return scrollInputCount;
    },
    /** The browser's own follow needs no answer before this frame's animation callbacks. */
    handleScroll() {
      if (writer.nativeFollow) cancelDeferred ??= env.requestFrame(flushScroll);
      else observeScroll();
    },
    flushScroll,
    /** Takes in a move whose event is still to come, so that the next frame doesn't write over it. */
    readAhead() {
      flushScroll();
      if (surface.readScrollTopPx() !== core.snapshot.geometry.viewport.scrollTopPx)
        core.commitFrame([], 'scroll');
    },
    forgetSurface: () => growClamp.cancel(),
  };
}
