import type { ScrollerCore } from '../core.ts';
import { freeAt, scrollIntent } from '../frame/frameProposals.ts';
import type { Direction } from '../layout/types.ts';
import { clampScrollTop, directionOf, distanceFromBottomOf, isPinned } from '../layout/viewport.ts';
import type { Motion } from '../motion/motion.ts';
import { observeUserInput } from './frameInput.ts';
import type { HeldReplay } from './heldReplay.ts';
import { keyScrollDirection, type ScrollHandlers } from './scrollListeners.ts';
import type { ScrollPath } from './scrollPath.ts';
import { NO_INPUT, reduceUserInputState, type UserInputEvent, type UserInputKind } from './userInput.ts';

export type InputTracker = ReturnType<typeof createInputTracker>;

/** The reader wins at the input event. By the scroll event, a streamed line could have pulled against them. */
export function createInputTracker(
  core: ScrollerCore,
  motion: Motion,
  scrollPath: ScrollPath,
  heldReplay: HeldReplay,
) {
  const { env, surface } = core;

  function yieldToUserInput(direction: Direction) {
    motion.writer.reduce({ kind: 'user-input' });
    const wasMoving = motion.runningPath() !== undefined;
    if (motion.navigator.endActive({ kind: 'user-interrupted' }, { kind: 'observed-offset', direction }))
      return;
    motion.follow.cancelSmoothFollow();

    const { geometry } = core.snapshot;
    if (isPinned(geometry)) {
      const livePx = surface.readScrollTopPx();
      if (direction < 0 && livePx > 0) core.commitFrame([scrollIntent(freeAt(livePx, direction))], 'input');
      else core.followFrameOwedAtQuietInput ||= wasMoving;
    } else if (direction > 0 && distanceFromBottomOf(geometry) <= 1) {
      // At the very end no scroll event will come to pin the view.
      core.commitFrame([scrollIntent({ kind: 'bottom' })], 'input');
    }
  }

  function record(event: UserInputEvent, direction: Direction) {
    const wasIdle = observeUserInput(core).state.kind === 'idle';
    core.userInputState = reduceUserInputState(core.userInputState, event);
    core.hasReaderMoved = true;
    yieldToUserInput(direction);
    heldReplay.scheduleHeldReplay();
    if (wasIdle) core.publishInteraction();
  }

  function recordUserInput(direction: Direction, kind: UserInputKind) {
    record(
      { kind: 'input', atMs: env.now(), input: direction === 0 ? NO_INPUT : { kind, direction } },
      direction,
    );
  }

  const handlers: Omit<ScrollHandlers, 'onVisibilityChange'> = {
    onScroll: scrollPath.handleScroll,
    onScrollEnd: scrollPath.flushScroll,
    onWheel({ ctrlKey, shiftKey, deltaX, deltaY }) {
      // With Control the wheel zooms; sideways it moves a table or a carousel.
      if (ctrlKey || shiftKey) return;
      recordUserInput(Math.abs(deltaY) >= Math.abs(deltaX) ? directionOf(deltaY) : 0, 'wheel');
    },
    onKeyDown(event) {
      const direction = keyScrollDirection(event);
      if (direction) recordUserInput(direction, 'key');
    },
    // A press may be a mere click, so it only pauses the follow; dragging upward releases the pin.
    onPointerDown: () => record({ kind: 'pointer-down', atMs: env.now() }, 0),
    onPointerUp() {
      if (core.userInputState.kind !== 'pointer-held') return;
      core.userInputState = reduceUserInputState(core.userInputState, { kind: 'pointer-up' });
      heldReplay.scheduleHeldReplay();
    },
  };

  return {
    handlers,
    interruptForUserGesture(scrollTopPx: number) {
      const hasMoved = Math.abs(scrollTopPx - surface.readScrollTopPx()) > 1;
      recordUserInput(hasMoved ? directionOf(scrollTopPx - surface.readScrollTopPx()) : 0, 'scroll');
    },
    writeUserInputProxyOffset(requestedPx: number) {
      scrollPath.flushScroll();
      const scrollTopPx = clampScrollTop(requestedPx, core.snapshot.totalSizePx, surface.readHeightPx());
      const direction = directionOf(scrollTopPx - surface.readScrollTopPx());
      recordUserInput(direction, 'scroll');
      const endPx = clampScrollTop(Infinity, core.snapshot.totalSizePx, surface.readHeightPx());
      // The write's scroll event finds nothing new, so the pin must be settled here.
      const target =
        direction >= 0 && scrollTopPx === endPx
          ? { kind: 'bottom' as const }
          : freeAt(scrollTopPx, direction);
      core.commitFrame([scrollIntent(target)], 'input');
    },
  };
}
