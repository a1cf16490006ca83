import type { ReactNode, Ref } from 'react';
import type { TranscriptEntry } from '../../../card-formats/transcriptEntry.ts';
import type { TranscriptSnapshot } from '../../client/transcript/snapshot.ts';
import type { UnreadLine } from '../entry-views/unread/heldBoundary.ts';
import type { RowChurnReport } from './models/rowChurnReport.ts';
import type { PlaneHandle } from './planeHandle.ts';
import type { FirstLayoutScope } from './switching/firstLayoutScope.ts';

/** The row under the last message while the Bot works. */
export interface PlaneIndicator {
  /** Estimated height, with the space above it. */
  estimatePx: number;
  /** Changes whenever the view's height may. */
  contentKey: string;
  view: ReactNode;
}

/**
 * The plane stands inside a `TranscriptInteractionsProvider`, from which it takes the viewer and whether cards can be
 * answered. It renders for every streamed word: keep what else subscribes to the snapshot small.
 */
export interface TranscriptPlaneProps {
  ref?: Ref<PlaneHandle>;
  /** From `planeKeyOf`. Reading place and heights are remembered under it, and another key is another plane. */
  planeKey: string;
  snapshot: TranscriptSnapshot;
  isTimestampOrdered?: boolean;
  unreadLine?: UnreadLine | null;
  /** The line has finished leaving. */
  onUnreadLineLeft?: () => void;
  indicator?: PlaneIndicator | null;
  /** From `useEnteringRowIds`: the entries whose rows fade in. */
  enteringIds?: ReadonlySet<string>;
  onEntered?: (entryKey: string) => void;
  /** Room above the first row and below the last, for what lies over the plane. */
  leadingInsetPx?: number;
  trailingInsetPx?: number;
  /** Stands in the place of a conversation without rows. */
  empty?: ReactNode;
  /** Laid over the rows, as buttons and pills are. */
  children?: ReactNode;
  /** From `usePlaneHold`: the plane reports there when its first layout is done. */
  firstLayoutScope?: FirstLayoutScope;
  /** Laid out, but not shown. */
  isCovered?: boolean;
  /** Called before the plane scrolls to an entry that lies in a group row. */
  onRevealInGroup?: (rowId: string, members: readonly TranscriptEntry[], entryId: string) => void;
  /** From `useRowChurnReports`. */
  onRowChurn?: (report: RowChurnReport) => void;
}
