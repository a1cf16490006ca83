import type { MeasuredPartPolicy } from '../measuring/measuredPart.ts';

/** Up, nowhere, down. */
export type Direction = -1 | 0 | 1;

/** The keys by which a row is found again after its id has changed, as when rows fold into a group. */
export interface RowIdentity {
  stableIdentity: string;
  collapseStableKey: string;
  rowKey: string;
  bubbleIds: readonly string[];
  /** False for rows that don't move with the content around them, such as the leading inset. */
  anchorable?: boolean;
}

export interface MeasuredPart {
  kind: 'measured';
  partId: string;
  estimatePx: number;
  /** The height in force. */
  committedPx: number;
  policy: MeasuredPartPolicy;
}

/** Fills what its contributors leave of `groupPx`. */
export interface SiblingRemainderPart {
  kind: 'sibling-remainder';
  partId: string;
  groupPx: number;
  contributorRowIds: readonly string[];
}

export type RowPart =
  { kind: 'chrome' | 'text'; partId: string; heightPx: number } | MeasuredPart | SiblingRemainderPart;

export type RowPresentation = 'content' | 'placeholder';

export interface VirtualRowModel {
  rowId: string;
  kind: string;
  /** Never goes down, and goes up with every change. A model with a known revision is ignored. */
  revision: number;
  parts: readonly RowPart[];
  presentation: RowPresentation;
  gapAfterPx?: number;
  identity: RowIdentity;
}

/** A row as it is laid out: its parts carry what has been measured. */
export interface GeometryRow extends VirtualRowModel {
  epochId: string;
  heightPx: number;
}

/** Heights are valid for one epoch only. */
export interface LayoutEpoch {
  id: string;
  contentWidthPx: number;
}

export interface Splice {
  at: number;
  removedCount: number;
  insertedCount: number;
}

export interface PositionIndex {
  derivation: { kind: 'fresh' } | { kind: 'shared' } | ({ kind: 'spliced' } & Splice);
  /** How many spliced layers lie over the last flat index. */
  depth: number;
  indexOf(rowId: string): number | undefined;
}

export type ViewportMode =
  | { kind: 'pinned-bottom'; overscrollDepthPx?: number }
  | { kind: 'anchored'; rowId: string; edgeOffsetPx: number }
  | { kind: 'free'; lastUserDirection: Direction };

export interface Viewport {
  mode: ViewportMode;
  scrollTopPx: number;
  viewportHeightPx: number;
}

/** Row tops in two pieces, so that a change near the end shares the long head with the geometry before it. */
export interface RowOffsets {
  head: Float64Array;
  tailFrom: number;
  tail: Float64Array;
}

export interface RowGeometry {
  rowCount: number;
  totalSizePx: number;
  derivation: PositionIndex['derivation'];
  defaultGapPx: number;
  offsets: RowOffsets;
  indexOf(rowId: string): number | undefined;
  offsetOf(rowId: string): number | undefined;
  offsetAt(index: number): number;
  heightAt(index: number): number;
  /** The last row that starts at or above the position; -1 without rows. */
  indexAtOffset(px: number): number;
}

export interface SnapshotGeometry extends RowGeometry {
  rows: readonly GeometryRow[];
  epoch: LayoutEpoch;
  viewport: Viewport;
  hasSiblingRemainders: boolean;
}

export interface WindowRow {
  rowId: string;
  index: number;
  topPx: number;
  heightPx: number;
  stickyBoundaryHeightPx?: number;
  model: VirtualRowModel;
}

export interface RenderWindow {
  /** The band around the viewport, and the forced and sticky rows outside it, in order. */
  rows: readonly WindowRow[];
  firstIndex: number;
  lastIndex: number;
  totalSizePx: number;
  stickyOverlay?: { rowId: string; index: number };
}

export interface WindowRequest {
  overscanPx: number;
  overscanRows: number;
  forcedRowIds?: readonly string[];
  sticky?: { rowIds: readonly string[]; epsilonPx: number };
}

export interface Snapshot {
  geometry: SnapshotGeometry;
  window: RenderWindow;
  rows: readonly WindowRow[];
  totalSizePx: number;
}

export interface ScrollerConfig {
  gapPx: number;
  nearBottomThresholdPx: number;
  userInputWindowMs: number;
  driftTolerancePx: number;
  releaseHeldShrinkAtBottom: boolean;
  releaseHeldShrinkAtCommittedBox: boolean;
  sampleObservedHeights: boolean;
  deferObservesInResizeTurn: boolean;
  anchorFallsToSurvivingRowInView: boolean;
  allowBottomPinnedStickySlack: boolean;
  /** Who moves the view after streamed growth: the engine's spring, or the browser's smooth scrolling. */
  followMotion: 'smooth' | 'native';
}

export interface ModelState {
  config: ScrollerConfig;
  sourceRows: readonly VirtualRowModel[];
  models: readonly VirtualRowModel[];
  modelsById: { get(rowId: string): VirtualRowModel | undefined };
  positions: PositionIndex;
  isGenerating: boolean;
  /** A revision was held, so rows outside the next splice may be behind their models. */
  geometryMayLag: boolean;
}
