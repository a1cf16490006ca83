import { chooseSurvivingAnchorRow, chooseViewportAnchorRow, locateAnchorRow } from '../anchors/anchors.ts';
import { decideAnchorRestore } from '../anchors/decideAnchorRestore.ts';
import { isInputInForce } from '../input/userInput.ts';
import type { ScrollerConfig, SnapshotGeometry, Viewport, ViewportMode } from '../layout/types.ts';
import { clampScrollTop, directionOf, maxScrollTopOf } from '../layout/viewport.ts';
import type { AppliedProposals } from './applyProposals.ts';
import type { FrameInput } from './types.ts';

/** Where the view must stand so that what the reader sees doesn't move. */
export interface ReadingPlace {
  mode: ViewportMode;
  scrollTopPx: number;
  /** How far the content under the reader moved. */
  shiftPx: number;
  /** The content below became too short to keep the place. */
  isPushedToEnd: boolean;
}

function findAnchor(
  previous: SnapshotGeometry,
  next: SnapshotGeometry,
  input: FrameInput,
  config: ScrollerConfig,
) {
  const { mode } = previous.viewport;
  const viewport: Viewport = {
    mode,
    scrollTopPx: input.scrollTopPx,
    viewportHeightPx: input.viewportHeightPx,
  };
  const movedPx = input.scrollTopPx - previous.viewport.scrollTopPx;
  const chosenId = chooseViewportAnchorRow(previous, viewport, directionOf(movedPx), {
    dropsScrolledPast: movedPx !== 0,
  });
  if (chosenId === undefined) return undefined;
  const nextRows = { rows: next.rows, positions: next };
  const oldId = chooseSurvivingAnchorRow(previous, nextRows, viewport, chosenId, config);
  const index = locateAnchorRow(previous, nextRows, oldId) ?? -1;
  const [row, oldTopPx] = [next.rows[index], previous.offsetOf(oldId)];
  if (!row || oldTopPx === undefined) return undefined;
  // The recorded offset, where there is one: corrections under a pixel are skipped, and must not add up.
  const isRecorded = mode.kind === 'anchored' && mode.rowId === oldId;
  const edgeOffsetPx = isRecorded ? mode.edgeOffsetPx - movedPx : oldTopPx - input.scrollTopPx;
  return { rowId: row.rowId, oldTopPx, topPx: next.offsetAt(index), edgeOffsetPx };
}

export function keepReadingPlace(
  previous: SnapshotGeometry,
  { geometry, wereRowsReplaced }: AppliedProposals,
  input: FrameInput,
  config: ScrollerConfig,
): ReadingPlace {
  const liveScrollTop = input.scrollTopPx;
  const clampedPx = clampScrollTop(liveScrollTop, geometry.totalSizePx, input.viewportHeightPx);
  const anchor = findAnchor(previous, geometry, input, config);
  if (!anchor) {
    const mode: ViewportMode = { kind: 'free', lastUserDirection: input.userScrollDir };
    return { mode, scrollTopPx: clampedPx, shiftPx: 0, isPushedToEnd: clampedPx < liveScrollTop - 1 };
  }

  const { rowId, topPx, edgeOffsetPx } = anchor;
  const shiftPx = topPx - anchor.oldTopPx;
  const maxScrollTop = maxScrollTopOf(geometry.totalSizePx, input.viewportHeightPx);
  const decision = decideAnchorRestore({
    anchor: { mode: 'read', edgeOffset: liveScrollTop + edgeOffsetPx, viewportOffsetPx: edgeOffsetPx },
    initReady: true,
    pinnedFollowing: false,
    // History that lands during a reply must still be made up for.
    isStreaming: input.isGenerating && shiftPx === 0,
    resolvedOffset: topPx,
    liveScrollTop,
    maxScrollTop,
    isUserScrolling: isInputInForce(input, config.userInputWindowMs),
    userScrollDir: input.userScrollDir,
    structuralDeltaPx: () => (wereRowsReplaced ? shiftPx : 0),
  });
  const scrollTopPx = decision.kind === 'adjust' ? decision.targetScrollTop : clampedPx;
  const wantedPx = topPx - edgeOffsetPx;
  const isKept = Math.abs(wantedPx - scrollTopPx) < 1;
  return {
    mode: { kind: 'anchored', rowId, edgeOffsetPx: isKept ? edgeOffsetPx : topPx - scrollTopPx },
    scrollTopPx,
    shiftPx,
    isPushedToEnd: wantedPx > maxScrollTop + 1,
  };
}
