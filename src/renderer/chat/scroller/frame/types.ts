import type { UserInputRecord } from '../input/userInput.ts';
import type {
  Direction,
  GeometryRow,
  LayoutEpoch,
  RowIdentity,
  RowPart,
  RowPresentation,
  SnapshotGeometry,
} from '../layout/types.ts';

/** The host's word for why its rows changed. The engine only passes it along. */
export type RevisionCause = string;

export interface ContentRevision {
  kind: 'content-revision';
  rowId: string;
  revision: number;
  epochId: string;
  cause: RevisionCause;
  parts: readonly RowPart[];
  presentation: RowPresentation;
  gapAfterPx: number | undefined;
  identity: RowIdentity;
}

export interface RowsReplaced {
  kind: 'rows-replaced';
  cause: { revisionCause: RevisionCause; position: 'above-viewport' | 'from-viewport-on' };
  epochId: string;
  rows: readonly GeometryRow[];
  /** The rows before this index are the ones laid out already. */
  changedFrom: number;
}

export interface MeasuredVerification {
  kind: 'measured-verification';
  rowId: string;
  partId: string;
  revision: number;
  epochId: string;
  measuredPx: number;
  measurementOrder: number;
  atMs: number;
  /** Remembered from an earlier observation, not read from the layout. */
  provisional: boolean;
}

/** How the viewport settles. */
export type ArrivalTarget =
  | { kind: 'bottom' }
  | { kind: 'row'; rowId: string; edgeOffsetPx: number }
  | { kind: 'offset'; scrollTopPx: number; arrivalMode: { kind: 'free'; lastUserDirection: Direction } };

export interface ScrollIntent {
  kind: 'scroll-intent';
  cause: 'user-navigation';
  target: ArrivalTarget;
}

export type FrameProposal =
  | { kind: 'epoch-change'; next: LayoutEpoch }
  | RowsReplaced
  | ContentRevision
  | MeasuredVerification
  | ScrollIntent;

export type FrameSource =
  | 'scroll'
  | 'options'
  | 'observer'
  | 'layout'
  | 'input'
  | 'navigation'
  | 'deadline'
  | 'held-replay'
  | 'input-quiet';

export type FollowState = { kind: 'active' } | { kind: 'suspended' };

/** All that a frame knows of the page and the reader. */
export interface FrameInput {
  nowMs: number;
  scrollTopPx: number;
  viewportHeightPx: number;
  isGenerating: boolean;
  streamingFollowEligible: boolean;
  navigation: 'idle' | 'in-flight';
  bottomOverscrollPx: number;
  trigger: 'scroll-observation' | 'state-change';
  isProgrammaticScrollActive: boolean;
  follow: FollowState | { kind: 'interrupted' };
  /** Scroll position that a running spring or native follow is heading for. */
  motionTargetPx: number | undefined;
  isUserPointerDown: boolean;
  msSinceUserScrollInput: number;
  userScrollDir: Direction;
  userInput: UserInputRecord;
}

export type MeasurementDefect =
  | {
      kind: 'prediction-miss';
      rowId: string;
      rowKind: string;
      tier: 'computed' | 'declared';
      deltaPx: number;
    }
  | {
      kind: 'stale-measurement-rejected';
      rowId: string;
      measurementOrder: number;
      latestMeasurementOrder: number;
    }
  | { kind: 'oscillation-terminated'; rowId: string; rejectedPx: number };

export interface ScrollRequest {
  kind: 'correction' | 'smooth' | 'native';
  targetScrollTopPx: number;
}

export interface FrameResult {
  next: SnapshotGeometry;
  scroll: ScrollRequest | undefined;
  held: readonly (MeasuredVerification | ContentRevision)[];
  defects: readonly MeasurementDefect[];
  /** Heights that don't come from a row's content: those of sibling remainders. */
  rowHeightWrites: readonly { rowId: string; heightPx: number }[];
  followAwaitsQuietInput: boolean;
}
