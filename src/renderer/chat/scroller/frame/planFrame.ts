import { isInputInForce } from '../input/userInput.ts';
import type { ModelState, ScrollerConfig, SnapshotGeometry, ViewportMode } from '../layout/types.ts';
import { clampScrollTop, isPinned, isWithinPixel, maxScrollTopOf } from '../layout/viewport.ts';
import { nextBottomPinState } from '../pin/bottomPin.ts';
import { applyProposals } from './applyProposals.ts';
import { keepReadingPlace, type ReadingPlace } from './keepReadingPlace.ts';
import type { ArrivalTarget, FrameInput, FrameProposal, FrameResult, ScrollRequest } from './types.ts';

/** A line and the gap above it. A table or code block that appears is followed at once, not trailed. */
const MOST_GLIDED_PX = 36;

/** The viewport after a frame. A scroll top other than the live one is written at once. */
interface Settled {
  mode: ViewportMode;
  scrollTopPx: number;
  glide?: ScrollRequest;
  followAwaitsQuietInput?: boolean;
}

function arrive(target: ArrivalTarget, geometry: SnapshotGeometry, input: FrameInput): Settled | undefined {
  const inRange = (px: number) => clampScrollTop(px, geometry.totalSizePx, input.viewportHeightPx);
  if (target.kind === 'bottom') return { mode: { kind: 'pinned-bottom' }, scrollTopPx: inRange(Infinity) };
  if (target.kind === 'offset') return { mode: target.arrivalMode, scrollTopPx: inRange(target.scrollTopPx) };
  const topPx = geometry.offsetOf(target.rowId);
  if (topPx === undefined) return undefined;
  const scrollTopPx = inRange(topPx - target.edgeOffsetPx);
  return { mode: { kind: 'anchored', rowId: target.rowId, edgeOffsetPx: topPx - scrollTopPx }, scrollTopPx };
}

function followEnd(
  previous: SnapshotGeometry,
  geometry: SnapshotGeometry,
  place: ReadingPlace,
  input: FrameInput,
  config: ScrollerConfig,
): Settled {
  const endPx = maxScrollTopOf(geometry.totalSizePx, input.viewportHeightPx);
  const mode: ViewportMode = { kind: 'pinned-bottom', overscrollDepthPx: input.bottomOverscrollPx };
  const staying = { mode, scrollTopPx: place.scrollTopPx };
  if (input.navigation === 'in-flight' || input.follow.kind === 'suspended') return staying;
  if (isInputInForce(input, config.userInputWindowMs))
    return { ...staying, followAwaitsQuietInput: !isWithinPixel(place.scrollTopPx, endPx) };

  const behindPx = endPx - input.scrollTopPx;
  const isGliding = input.motionTargetPx !== undefined;
  const isStreamedGrowth =
    (isGliding || (input.streamingFollowEligible && input.isGenerating && behindPx > 1)) &&
    behindPx > 0 &&
    behindPx <= MOST_GLIDED_PX &&
    place.shiftPx === 0 &&
    geometry.epoch === previous.epoch &&
    input.viewportHeightPx === previous.viewport.viewportHeightPx;
  if (!isStreamedGrowth) return { mode, scrollTopPx: endPx };
  const glide =
    input.motionTargetPx === endPx ? undefined : { kind: config.followMotion, targetScrollTopPx: endPx };
  return { mode, scrollTopPx: input.scrollTopPx, glide };
}

/** One step of the engine, without document or clock: apply, lay out, settle the pin, choose one scroll request. */
export function planFrame(
  previous: SnapshotGeometry,
  model: ModelState,
  proposals: readonly FrameProposal[],
  input: FrameInput,
): FrameResult {
  const { config } = model;
  const applied = applyProposals(previous, model, proposals, input);
  const { geometry, intent, held, defects, rowHeightWrites } = applied;

  const settle = (): Settled => {
    const place = keepReadingPlace(previous, applied, input, config);
    const pins =
      nextBottomPinState(previous, input, config, geometry.totalSizePx) === 'pinned' ||
      (place.isPushedToEnd && !isPinned(previous) && input.navigation === 'idle');
    return pins ? followEnd(previous, geometry, place, input, config) : place;
  };
  const {
    mode,
    scrollTopPx,
    glide,
    followAwaitsQuietInput = false,
  } = (intent && arrive(intent, geometry, input)) ?? settle();

  const correction: ScrollRequest | undefined =
    scrollTopPx === input.scrollTopPx ? undefined : { kind: 'correction', targetScrollTopPx: scrollTopPx };
  return {
    next: { ...geometry, viewport: { mode, scrollTopPx, viewportHeightPx: input.viewportHeightPx } },
    scroll: glide ?? correction,
    held,
    defects,
    rowHeightWrites,
    followAwaitsQuietInput,
  };
}
