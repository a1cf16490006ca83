import type { ScrollerCore } from '../core.ts';
import { isWithinPixel } from '../layout/viewport.ts';
import {
  nextProgrammaticScrollState,
  type ProgrammaticScrollEvent,
  type ProgrammaticScrollState,
} from './programmaticScroll.ts';

export interface MotionPath {
  startScrollTopPx: number;
  targetScrollTopPx: number;
}

export type ScrollWriter = ReturnType<typeof createScrollWriter>;

/** The two ways of moving the view that need no frames of ours: a write, and the browser's smooth scrolling. */
export function createScrollWriter(core: ScrollerCore) {
  const { surface } = core;
  let state: ProgrammaticScrollState = { kind: 'idle' };
  let writing: { echoObserved: boolean } | undefined;
  let nativeFollow: MotionPath | undefined;
  let writeCount = 0;

  function reduce(event: ProgrammaticScrollEvent) {
    state = nextProgrammaticScrollState(state, event);
  }

  /** A frame that writes again has a new echo to wait for. */
  function commitScrollFrame() {
    const countBefore = writeCount;
    core.commitFrame([], 'scroll');
    if (writeCount === countBefore) reduce({ kind: 'scroll-observed' });
  }

  function applyCorrection(targetScrollTopPx: number) {
    const interruptsNative = nativeFollow !== undefined;
    nativeFollow = undefined;
    if (!surface.readable()) return reduce({ kind: 'unbound-correction-requested', targetScrollTopPx });
    const isUnseen = state.kind === 'awaiting-observation' || interruptsNative;
    reduce({ kind: 'bound-correction-requested', targetScrollTopPx });
    if (!isUnseen && surface.readScrollTopPx() === targetScrollTopPx)
      return reduce({ kind: 'write-skipped' });

    const write = { echoObserved: false };
    writing = write;
    writeCount++;
    try {
      const observedScrollTopPx = surface.writeScrollTopPx(targetScrollTopPx);
      reduce({
        kind: observedScrollTopPx === targetScrollTopPx ? 'write-applied' : 'clamp-observed',
        observedScrollTopPx,
      });
    } finally {
      writing = undefined;
    }
    if (write.echoObserved) commitScrollFrame();
  }

  return {
    get state() {
      return state;
    },
    get nativeFollow() {
      return nativeFollow;
    },
    reduce,
    applyCorrection,
    commitScrollFrame,
    isEchoAt: (scrollTopPx: number) =>
      state.kind === 'awaiting-observation' && state.targetScrollTopPx === scrollTopPx,
    /** Answers whether a scroll event came from inside a write, which then commits the frame for it. */
    absorbEcho(): boolean {
      if (writing) writing.echoObserved = true;
      return writing !== undefined;
    },
    /** Brings an element that was unbound or hidden to the position that the engine has gone on with. */
    restore() {
      const { scrollTopPx } = core.snapshot.geometry.viewport;
      if (state.kind === 'pending-bind') applyCorrection(state.targetScrollTopPx);
      else if (Math.abs(surface.readScrollTopPx() - scrollTopPx) >= 1) applyCorrection(scrollTopPx);
    },
    applyNativeFollow(targetScrollTopPx: number) {
      const element = surface.readable();
      if (!element) return applyCorrection(targetScrollTopPx);
      const livePx = surface.readScrollTopPx();
      if (isWithinPixel(livePx, targetScrollTopPx)) nativeFollow = undefined;
      else if (nativeFollow?.targetScrollTopPx !== targetScrollTopPx) {
        nativeFollow = { startScrollTopPx: nativeFollow?.startScrollTopPx ?? livePx, targetScrollTopPx };
        element.scrollTo({ top: targetScrollTopPx, behavior: 'smooth' });
      }
    },
    endNativeFollowAt(scrollTopPx: number) {
      if (nativeFollow && isWithinPixel(scrollTopPx, nativeFollow.targetScrollTopPx))
        nativeFollow = undefined;
    },
    /** Writes the position, since nothing else stops the browser's own animation. */
    cancelNativeFollow() {
      if (nativeFollow) applyCorrection(surface.readScrollTopPx());
    },
  };
}
