import type { RowPart, VirtualRowModel } from '../layout/types.ts';
import { measuredPart } from '../measuring/measuredPart.ts';
import { type ScrollerOptions, transcriptScrollerConfig, transcriptWindow } from '../options.ts';

export const row = (rowId: string, more: Partial<VirtualRowModel> = {}): VirtualRowModel => ({
  rowId,
  kind: 'entry',
  revision: 0,
  parts: [measuredPart('body', 100)],
  presentation: 'content',
  identity: { stableIdentity: rowId, collapseStableKey: rowId, rowKey: rowId, bubbleIds: [rowId] },
  ...more,
});

export const fixed = (heightPx: number): RowPart => ({ kind: 'chrome', partId: 'chrome', heightPx });

/** Rows of 100 px: `r0`, `r1` and so on. */
export const rowsOf = (count: number, prefix = 'r') =>
  Array.from({ length: count }, (_, index) => row(prefix + index));

export const optionsOf = (
  rows: readonly VirtualRowModel[],
  more: Partial<ScrollerOptions> = {},
): ScrollerOptions => ({
  rows,
  epoch: { id: 'test', contentWidthPx: 700 },
  revisionCause: 'live',
  window: transcriptWindow,
  config: transcriptScrollerConfig,
  ...more,
});
