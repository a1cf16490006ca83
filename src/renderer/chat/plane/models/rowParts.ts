import { rowMeasures } from '../../entry-views/shell/rowMeasures.ts';
import type { TranscriptRow } from '../../rows/transcriptRow.ts';
import type { RowPart } from '../../scroller/layout/types.ts';
import { measuredPart, settledPolicy, streamingPolicy } from '../../scroller/measuring/measuredPart.ts';

export const chromePart = (heightPx: number): RowPart => ({ kind: 'chrome', partId: 'chrome', heightPx });

const BASE = chromePart(rowMeasures.basePx);

export interface RowSizing {
  /** The content and all that stands above it, but for the base gap. */
  bodyPx: number;
  isStreaming: boolean;
  isLeaving: boolean;
}

export function rowPartsOf(
  row: TranscriptRow,
  { bodyPx, isStreaming, isLeaving }: RowSizing,
): readonly RowPart[] {
  switch (row.kind) {
    case 'timestamp':
      return [chromePart(rowMeasures.timestampRowPx)];
    case 'unread-divider':
      return [
        isLeaving
          ? measuredPart('body', rowMeasures.unreadDividerPx)
          : chromePart(rowMeasures.unreadDividerPx),
      ];
    default:
      return [BASE, measuredPart('body', bodyPx, isStreaming ? streamingPolicy : settledPolicy)];
  }
}
