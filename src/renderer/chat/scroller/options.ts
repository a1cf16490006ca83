import type { RestoreSlot } from './anchors/savedPosition.ts';
import type { FollowState, MeasurementDefect, RevisionCause } from './frame/types.ts';
import type { LayoutEpoch, ScrollerConfig, VirtualRowModel, WindowRequest } from './layout/types.ts';

export interface ScrollerOptions {
  /** Never changed in place. Unchanged rows stay the same objects: that is how the change is found. */
  rows: readonly VirtualRowModel[];
  /** The host's epoch: a new id has every height verified again. */
  epoch: LayoutEpoch;
  revisionCause: RevisionCause;
  window: WindowRequest;
  config: ScrollerConfig;
  /** A reply is streaming. */
  isGenerating?: boolean;
  surfaceHidden?: boolean;
  followState?: FollowState;
  /** Whether streamed growth is followed by a glide instead of a jump. */
  streamingFollowEligible?: boolean;
  /** With it, the engine derives an epoch of its own for every width of the scroll element. */
  readContentWidthPx?: (scrollElement: HTMLElement) => number;
  restoreSlot?: RestoreSlot;
  onDefects?: (defects: readonly MeasurementDefect[]) => void;
}

export const transcriptScrollerConfig: ScrollerConfig = {
  gapPx: 0,
  nearBottomThresholdPx: 32,
  userInputWindowMs: 250,
  driftTolerancePx: 1,
  releaseHeldShrinkAtBottom: true,
  releaseHeldShrinkAtCommittedBox: true,
  // The host has drawn a change by the time it tells of it.
  sampleObservedHeights: false,
  deferObservesInResizeTurn: true,
  anchorFallsToSurvivingRowInView: true,
  allowBottomPinnedStickySlack: false,
  followMotion: 'smooth',
};

export const transcriptWindow: WindowRequest = { overscanPx: 800, overscanRows: 4 };
