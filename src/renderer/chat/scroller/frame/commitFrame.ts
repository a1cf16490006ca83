/*
 * Carries a set of proposals through planning, windowing and publication, and leaves the outcome
 * on the shared core. Measurements held by earlier frames join the new proposals, and those still
 * held are stored for the next one. The core is updated before anything is published, so listeners
 * already find the new state. Element heights are written ahead of the publication, and the scroll
 * move is handed along as a callback.
 */
import type { CommitOptions, ScrollerCore } from '../core.ts';
import { createFrameInput } from '../input/frameInput.ts';
import type { HeldReplay } from '../input/heldReplay.ts';
import { computeRenderWindow, renderWindowsEqual, showSameModels } from '../layout/renderWindow.ts';
import type { Snapshot } from '../layout/types.ts';
import { isPinned } from '../layout/viewport.ts';
import type { ReadWidthEpoch } from '../measuring/readWidthEpoch.ts';
import type { RowElements } from '../measuring/rowElements.ts';
import type { Motion } from '../motion/motion.ts';
import { isFollowOnlyFrame } from '../motion/smoothFollow.ts';
import { planFrame } from './planFrame.ts';
import type { PublishListeners } from './publishListeners.ts';
import type { FrameProposal, FrameResult, FrameSource } from './types.ts';

export interface FrameParties {
  core: ScrollerCore;
  motion: Motion;
  heldReplay: HeldReplay;
  rowElements: RowElements;
  widthEpoch: ReadWidthEpoch;
  publishListeners: PublishListeners;
}

/** Held measurements are offered to every frame: one whose row has come into view can't wait any longer. */
function withHeldMeasurements(
  core: ScrollerCore,
  proposals: readonly FrameProposal[],
): readonly FrameProposal[] {
  if (core.heldMeasurements.length === 0) return proposals;
  // A fresh measurement replaces the held one for the same row; offering both would let the older
  // one, which comes later in the list, have the last word.
  const measuredAgain = new Set(
    proposals.filter((proposal) => proposal.kind === 'measured-verification').map(({ rowId }) => rowId),
  );
  return proposals.concat(core.heldMeasurements.filter(({ rowId }) => !measuredAgain.has(rowId)));
}

/** An equal window stays the same object, so that scrolling within it renders nothing. */
const keepingEqualWindow = (previous: Snapshot, next: Snapshot): Snapshot =>
  renderWindowsEqual(previous.window, next.window) && showSameModels(previous.window, next.window)
    ? { ...previous, geometry: next.geometry }
    : next;

/** Every change goes through here, and reaches the page within the same task. */
export function commitFrame(
  { core, motion, heldReplay, rowElements, widthEpoch, publishListeners }: FrameParties,
  proposals: readonly FrameProposal[],
  source: FrameSource,
  { model = core.model, publish = 'now' }: CommitOptions = {},
): FrameResult {
  // Planning and windowing work from the previous snapshot, and this function writes nothing to
  // the core until both have returned. An exception in either leaves the old model and snapshot
  // paired.
  const previous = core.snapshot;
  const input = createFrameInput(core, motion, model, source);
  const result = planFrame(previous.geometry, model, withHeldMeasurements(core, proposals), input);
  const request = widthEpoch.withRetainedRows(core.options.window);
  const next = keepingEqualWindow(previous, computeRenderWindow(request, result.next, model));

  const geometryMayLag = result.held.some(({ kind }) => kind === 'content-revision');
  core.model = geometryMayLag ? { ...model, geometryMayLag } : model;
  core.snapshot = next;
  // A row that has left the window is measured afresh when it returns.
  core.heldMeasurements = result.held
    .filter((proposal) => proposal.kind === 'measured-verification')
    .filter(({ rowId }) => next.rows.some((row) => row.rowId === rowId));
  // Stored before the replay is scheduled, because the replay is given nothing but the core to
  // work from.
  core.followFrameOwedAtQuietInput = result.followAwaitsQuietInput;
  heldReplay.scheduleHeldReplay();

  const path = motion.runningPath();
  // Publication is skipped when a motion is running, the window is the same object and the frame
  // does no more than follow. The identity test works because an equal window was carried over
  // from the previous snapshot above.
  const isUnnoticeable =
    path && next.window === previous.window && isFollowOnlyFrame(result, previous.geometry, path);
  if (!isUnnoticeable) {
    // A new window means that other rows may be shown, so the elements are placed before their
    // heights are written.
    if (next.window !== previous.window) rowElements.placeAll();
    rowElements.writeHeights(result.rowHeightWrites);
    publishListeners.publish(publish, previous, next, () => {
      // A follow is cancelled before the new scroll is applied, so that it can't go on pulling
      // towards the end after the view has been unpinned.
      if (!isPinned(result.next)) motion.follow.cancelFollowUnlessNavigating();
      if (result.scroll) motion.apply(result.scroll);
    });
  }
  if (result.defects.length > 0) core.options.onDefects?.(result.defects);
  motion.navigator.syncNavigationPacer();
  return result;
}
