import type { RowPart, VirtualRowModel } from '../../scroller/layout/types.ts';
import { measuredPart } from '../../scroller/measuring/measuredPart.ts';
import { chromePart } from './rowParts.ts';

export const INDICATOR_ROW_ID = 'chrome:activity';

export interface ChromeFacts {
  leadingInsetPx: number;
  trailingRow: { estimatePx: number; contentKey: string } | null;
  trailingInsetPx: number;
}

export interface ChromeRowModel extends VirtualRowModel {
  signature: string;
}

export interface ChromeProjection {
  leading: ChromeRowModel | null;
  indicator: ChromeRowModel | null;
  trailing: ChromeRowModel | null;
  tailPx: number;
}

/** The rows around the conversation's own. Only what was committed is remembered, so a render may project. */
export function createChromeRowModels() {
  const committed = new Map<string, ChromeRowModel>();
  let committedTailPx = 0;

  function modelOf(rowId: string, kind: string, signature: string, part: RowPart): ChromeRowModel {
    const old = committed.get(rowId);
    if (old?.signature === signature) return old;
    return {
      rowId,
      kind,
      signature,
      revision: old ? old.revision + 1 : 0,
      parts: [part],
      presentation: 'content',
      // Chrome rows stay at their edge while the conversation moves.
      identity: {
        stableIdentity: rowId,
        collapseStableKey: rowId,
        rowKey: rowId,
        bubbleIds: [],
        anchorable: false,
      },
    };
  }
  const insetOf = (rowId: string, px: number) =>
    px > 0 ? modelOf(rowId, 'viewport-inset', `chrome:${px}`, chromePart(px)) : null;

  return {
    project: ({ leadingInsetPx, trailingRow, trailingInsetPx }: ChromeFacts): ChromeProjection => ({
      leading: insetOf('chrome:leading', leadingInsetPx),
      indicator:
        trailingRow &&
        modelOf(
          INDICATOR_ROW_ID,
          'activity-indicator',
          `indicator:${trailingRow.estimatePx}:${trailingRow.contentKey}`,
          measuredPart('body', trailingRow.estimatePx),
        ),
      trailing: insetOf('chrome:trailing', trailingInsetPx),
      tailPx: trailingInsetPx + (trailingRow?.estimatePx ?? 0),
    }),
    releasedTailPx: ({ tailPx }: ChromeProjection): number => Math.max(0, committedTailPx - tailPx),
    commit({ leading, indicator, trailing, tailPx }: ChromeProjection): void {
      for (const model of [leading, indicator, trailing]) if (model) committed.set(model.rowId, model);
      committedTailPx = tailPx;
    },
  };
}
