import type { Stop } from '../../../../foundation/ports/listeners.ts';
import type { ScrollerCore } from '../core.ts';
import { createDeadlineSlot } from '../deadlineSlot.ts';
import type { FrameResult } from '../frame/types.ts';
import type { SnapshotGeometry } from '../layout/types.ts';
import { isWithinPixel, viewportModesEqual } from '../layout/viewport.ts';
import type { MotionPath, ScrollWriter } from './scrollWriter.ts';
import { type Pace, type SpringMotion, stepSpring } from './spring.ts';

interface Spring extends MotionPath, SpringMotion, Pace {
  lastTickMs: number;
  landedPx: number;
  cancelFrame?: Stop;
}

/** The navigation that may own the spring. */
export interface SpringOwner {
  completeNavigationAtClamp(targetScrollTopPx: number): boolean;
  syncNavigationPacer(): void;
}

const FRAME_PAUSE_DEADLINE_MS = 250;

export type SmoothFollow = ReturnType<typeof createSmoothFollow>;

/** Runs the spring, one write for each animation frame. */
export function createSmoothFollow(core: ScrollerCore, writer: ScrollWriter, owner: () => SpringOwner) {
  const { env, surface } = core;
  const deadline = createDeadlineSlot(env);
  let running: Spring | undefined;

  function endSpring() {
    running?.cancelFrame?.();
    running = undefined;
    deadline.cancel();
  }

  function requestTick(spring: Spring) {
    spring.cancelFrame = env.requestFrame((frameTimeMs) => tickSmoothFollow(spring, frameTimeMs));
  }

  function tickSmoothFollow(spring: Spring, frameTimeMs: number) {
    const trackedPx = surface.readScrollTopPx();
    if (!isWithinPixel(trackedPx, spring.landedPx)) spring.positionPx = trackedPx;
    const { targetScrollTopPx } = spring;
    Object.assign(
      spring,
      stepSpring(spring, targetScrollTopPx, Math.max(0, frameTimeMs - spring.lastTickMs)),
    );
    spring.lastTickMs = frameTimeMs;

    if (isWithinPixel(spring.positionPx, targetScrollTopPx) || !surface.readable()) {
      endSpring();
      writer.applyCorrection(targetScrollTopPx);
      if (!owner().completeNavigationAtClamp(targetScrollTopPx)) owner().syncNavigationPacer();
      return;
    }
    writer.applyCorrection(spring.positionPx);
    spring.landedPx = surface.readScrollTopPx();
    if (running === spring) requestTick(spring);
  }

  /** A page without animation frames would leave the motion halfway. */
  function armSmoothFollowDeadline(spring: Spring) {
    deadline.arm(FRAME_PAUSE_DEADLINE_MS, () => {
      if (!env.isFrameClockPaused?.()) return armSmoothFollowDeadline(spring);
      endSpring();
      const wasThere = isWithinPixel(surface.readScrollTopPx(), spring.targetScrollTopPx);
      if (!wasThere) writer.applyCorrection(spring.targetScrollTopPx);
      if (owner().completeNavigationAtClamp(spring.targetScrollTopPx)) return;
      if (wasThere) owner().syncNavigationPacer();
      else core.commitFrame([], 'deadline');
    });
  }

  function cancelSmoothFollow() {
    if (core.navigation.kind === 'smooth')
      throw new RangeError(
        'a paced navigation owns the spring until it completes or lands; cancel the streaming follow through cancelFollowUnlessNavigating',
      );
    endSpring();
    writer.cancelNativeFollow();
  }

  return {
    get spring(): Readonly<Spring> | undefined {
      return running;
    },
    applySmoothFollow(targetScrollTopPx: number, { maxVelocityPxPerMs }: Pace = {}) {
      if (running) return void Object.assign(running, { targetScrollTopPx, maxVelocityPxPerMs });
      if (!surface.element) return writer.applyCorrection(targetScrollTopPx);
      const startPx = surface.readScrollTopPx();
      running = {
        targetScrollTopPx,
        maxVelocityPxPerMs,
        startScrollTopPx: startPx,
        positionPx: startPx,
        landedPx: startPx,
        velocityPxPerMs: 0,
        lastTickMs: env.now(),
      };
      requestTick(running);
      armSmoothFollowDeadline(running);
    },
    cancelSmoothFollow,
    cancelFollowUnlessNavigating() {
      if (core.navigation.kind !== 'smooth') cancelSmoothFollow();
    },
  };
}

/** Whether a frame did nothing but move the view along the running motion. */
export function isFollowOnlyFrame(result: FrameResult, current: SnapshotGeometry, path: MotionPath): boolean {
  const { next } = result;
  const { scrollTopPx } = next.viewport;
  return (
    !result.scroll &&
    result.held.length + result.defects.length + result.rowHeightWrites.length === 0 &&
    !result.followAwaitsQuietInput &&
    next.rows === current.rows &&
    next.epoch === current.epoch &&
    next.viewport.viewportHeightPx === current.viewport.viewportHeightPx &&
    viewportModesEqual(next.viewport.mode, current.viewport.mode) &&
    scrollTopPx >= Math.min(path.startScrollTopPx, path.targetScrollTopPx) - 1 &&
    scrollTopPx <= Math.max(path.startScrollTopPx, path.targetScrollTopPx) + 1
  );
}
