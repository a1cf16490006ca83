import { measuredPartOf } from '../../scroller/layout/rowParts.ts';
import type { GeometryRow, LayoutEpoch } from '../../scroller/layout/types.ts';

export interface RetainedGeometry {
  geometry: readonly Pick<GeometryRow, 'rowId' | 'revision' | 'epochId' | 'parts'>[];
  /** What each row showed at its revision, by row id. */
  signatures: ReadonlyMap<string, { revision: number; baseSignature: string }>;
}

/** Measured heights by base signature. */
export type RememberedHeights = ReadonlyMap<string, { committedPx: number; epochId: string }>;

export interface GeometryMemory {
  retain(key: string, retained: RetainedGeometry): void;
  /** While the epoch's width is unknown, heights of any width are better than none. */
  join(key: string, epoch: LayoutEpoch): RememberedHeights;
}

const rowCountOf = ({ geometry, signatures }: RetainedGeometry) => Math.max(geometry.length, signatures.size);

/** The measured heights of conversations that were open, so that they open again without estimates. */
export function createGeometryMemory(limits: { conversationCap: number; rowBudget: number }): GeometryMemory {
  const { conversationCap, rowBudget } = limits;
  if (![conversationCap, rowBudget].every((limit) => Number.isSafeInteger(limit) && limit > 0))
    throw new RangeError('geometry-memory limits must be positive safe integers');
  const conversations = new Map<string, RetainedGeometry>();
  let rowTotal = 0;

  function forget(key: string) {
    const retained = conversations.get(key);
    if (retained) rowTotal -= rowCountOf(retained);
    conversations.delete(key);
  }

  return {
    retain(key, retained) {
      forget(key);
      if (rowCountOf(retained) > rowBudget) return;
      conversations.set(key, retained);
      rowTotal += rowCountOf(retained);
      for (const oldest of conversations.keys())
        if (conversations.size > conversationCap || rowTotal > rowBudget) forget(oldest);
    },
    join(key, epoch) {
      const heights = new Map<string, { committedPx: number; epochId: string }>();
      const retained = conversations.get(key);
      for (const row of retained?.geometry ?? []) {
        const signature = retained?.signatures.get(row.rowId);
        const part = measuredPartOf(row);
        const isOfEpoch = epoch.contentWidthPx === 0 || row.epochId === epoch.id;
        if (part && isOfEpoch && signature?.revision === row.revision)
          heights.set(signature.baseSignature, { committedPx: part.committedPx, epochId: row.epochId });
      }
      return heights;
    },
  };
}
