import type { FrameInput } from '../frame/types.ts';
import { isInputInForce, type UserInputRecord } from '../input/userInput.ts';
import type { Direction, ScrollerConfig, SnapshotGeometry } from '../layout/types.ts';
import { clampScrollTop, directionOf, isPinned, maxScrollTopOf } from '../layout/viewport.ts';
import { unknownVariant } from '../unknownVariant.ts';

export type BottomPinState = 'pinned' | 'released';

export interface BottomPinEvent {
  kind: 'release-requested' | 'pin-requested' | 'neutral';
  reason: string;
}

export interface BottomPinTransition {
  state: BottomPinState;
  reason: { kind: 'released' | 'pinned' | 'retained'; reason: string };
}

export type ScrollObservationClass =
  | { kind: 'settled' | 'programmatic' }
  | { kind: 'reader' | 'foreign'; direction: Direction }
  | { kind: 'geometry-change'; of: 'content' | 'viewport' };

export interface ScrollObservation {
  isScrolling: boolean;
  isProgrammaticScrollActive: boolean;
  clampedOffset: number;
  lastObservedScrollOffset: number;
  totalHeight: number;
  lastObservedTotalHeight: number;
  viewportHeight: number;
  lastObservedViewportHeight: number;
  nearBottomThresholdPx: number;
  msSinceUserScrollInput: number;
  userInputWindowMs: number;
  isUserPointerDown: boolean;
  userInput: UserInputRecord;
}

export const bottomPinOf = (geometry: SnapshotGeometry): BottomPinState =>
  isPinned(geometry) ? 'pinned' : 'released';

function classifyScrollObservation(seen: ScrollObservation): ScrollObservationClass {
  if (!seen.isScrolling) return { kind: 'settled' };
  if (seen.isProgrammaticScrollActive) return { kind: 'programmatic' };
  const direction = directionOf(seen.clampedOffset - seen.lastObservedScrollOffset);
  if (isInputInForce(seen, seen.userInputWindowMs)) return { kind: 'reader', direction };
  if (seen.viewportHeight !== seen.lastObservedViewportHeight)
    return { kind: 'geometry-change', of: 'viewport' };
  return Math.abs(seen.totalHeight - seen.lastObservedTotalHeight) > seen.nearBottomThresholdPx
    ? { kind: 'geometry-change', of: 'content' }
    : { kind: 'foreign', direction };
}

function reduceBottomPin(state: BottomPinState, event: BottomPinEvent): BottomPinTransition {
  const moveTo = (next: BottomPinState): BottomPinTransition => ({
    state: next,
    reason:
      next === state
        ? { kind: 'retained', reason: `already-${state}` }
        : { kind: next, reason: event.reason },
  });
  switch (event.kind) {
    case 'release-requested':
      return moveTo('released');
    case 'pin-requested':
      return moveTo('pinned');
    case 'neutral':
      return { state, reason: { kind: 'retained', reason: event.reason } };
    default:
      return unknownVariant('bottom pin event', event as never);
  }
}

interface RelatchPermissions {
  allowAutomaticRelatch: boolean;
  allowScrollRangeClosedRelatch: boolean;
}

/** A foreign move counts like the reader's: it comes from the focus, a touch that coasts on, or a dragged scrollbar. */
function pinEventOf(seen: ScrollObservation, may: RelatchPermissions): BottomPinEvent {
  const maxPx = maxScrollTopOf(seen.totalHeight, seen.viewportHeight);
  if (maxPx === 0 && may.allowScrollRangeClosedRelatch)
    return { kind: 'pin-requested', reason: 'scroll-range-closed' };
  const move = classifyScrollObservation(seen);
  if (move.kind !== 'reader' && move.kind !== 'foreign') return { kind: 'neutral', reason: move.kind };

  // An upward move that ends at the very end is the browser clamping a range that shrank.
  if (move.direction < 0 && maxPx - seen.clampedOffset > 1)
    return { kind: 'release-requested', reason: 'scrolled-away' };
  const endSeenPx = Math.min(maxPx, maxScrollTopOf(seen.lastObservedTotalHeight, seen.viewportHeight));
  const isNearEnd = endSeenPx - seen.clampedOffset <= seen.nearBottomThresholdPx;
  const wantsUp = seen.userInput.kind !== 'undirected' && seen.userInput.direction < 0;
  return move.direction > 0 && isNearEnd && !wantsUp && may.allowAutomaticRelatch
    ? { kind: 'pin-requested', reason: 'returned-to-end' }
    : { kind: 'neutral', reason: move.kind };
}

export function nextBottomPinState(
  previous: SnapshotGeometry,
  input: FrameInput,
  config: ScrollerConfig,
  totalHeight: number,
): BottomPinState {
  const { viewport } = previous;
  const isIdle = input.navigation === 'idle';
  const event = pinEventOf(
    {
      isScrolling: input.trigger === 'scroll-observation',
      isProgrammaticScrollActive: input.isProgrammaticScrollActive,
      clampedOffset: clampScrollTop(input.scrollTopPx, totalHeight, input.viewportHeightPx),
      lastObservedScrollOffset: clampScrollTop(
        viewport.scrollTopPx,
        previous.totalSizePx,
        viewport.viewportHeightPx,
      ),
      totalHeight,
      lastObservedTotalHeight: previous.totalSizePx,
      viewportHeight: input.viewportHeightPx,
      lastObservedViewportHeight: viewport.viewportHeightPx,
      nearBottomThresholdPx: config.nearBottomThresholdPx,
      msSinceUserScrollInput: input.msSinceUserScrollInput,
      userInputWindowMs: config.userInputWindowMs,
      isUserPointerDown: input.isUserPointerDown,
      userInput: input.userInput,
    },
    { allowAutomaticRelatch: isIdle && !isPinned(previous), allowScrollRangeClosedRelatch: isIdle },
  );
  return reduceBottomPin(bottomPinOf(previous), event).state;
}
