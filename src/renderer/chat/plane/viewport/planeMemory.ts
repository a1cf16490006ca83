import type { TranscriptEntry } from '../../../../card-formats/transcriptEntry.ts';
import { entryTimestampOf } from '../../rows/entryTraits.ts';
import { mainEntryOf } from '../../rows/transcriptRow.ts';
import type { RestoreSlot, SavedScrollPosition } from '../../scroller/anchors/savedPosition.ts';
import { geometryRowById } from '../../scroller/layout/rowGeometry.ts';
import { measuredPartOf } from '../../scroller/layout/rowParts.ts';
import type { SnapshotGeometry } from '../../scroller/layout/types.ts';
import { hasMeasuredHeight } from '../../scroller/measuring/measuredPart.ts';
import { createGeometryMemory, type RememberedHeights } from '../estimates/geometryMemory.ts';
import { baseSignatureOf, type TranscriptRowModel } from '../models/rowModels.ts';
import { planeEpochHost } from '../planeTypography.ts';

// What the page keeps of a conversation between two showings.

const heights = createGeometryMemory({ conversationCap: 12, rowBudget: 20_000 });
/** Scroll positions of conversations that weren't left at their end. */
const places = new Map<string, SavedScrollPosition>();
/** When the message at each of these positions was written. */
const placeTimes = new Map<string, number | null>();

export const restoreSlotOf = (planeKey: string): RestoreSlot => ({
  get: () => places.get(planeKey),
  set(position) {
    if (position.kind === 'bottom') places.delete(planeKey);
    else places.set(planeKey, position);
  },
});

/** Whether the loaded entries reach back beyond the saved position. What stood there has then been deleted. */
export function hasLoadedPastPlace(planeKey: string, entries: readonly TranscriptEntry[]): boolean {
  const placeMs = placeTimes.get(planeKey) ?? null;
  const oldest = entries.find((entry) => entryTimestampOf(entry) !== null);
  return placeMs !== null && oldest !== undefined && (entryTimestampOf(oldest) ?? placeMs) < placeMs;
}

/** To be called after the last position has been saved. */
export function rememberPlaceTime(planeKey: string, models: readonly TranscriptRowModel[]): void {
  const place = places.get(planeKey);
  const rowId = place?.kind === 'anchor' ? place.anchor.stableIdentity : null;
  const entry = mainEntryOf(models.find((model) => model.rowId === rowId)?.row);
  placeTimes.set(planeKey, entry ? entryTimestampOf(entry) : null);
}

export const rememberedHeightsOf = (planeKey: string, contentWidthPx: number): RememberedHeights =>
  heights.join(planeKey, { id: `${planeEpochHost.id}:${Math.round(contentWidthPx)}`, contentWidthPx });

/** Keeps the heights that differed from their estimates. */
export function rememberHeights(
  planeKey: string,
  models: readonly TranscriptRowModel[],
  geometry: SnapshotGeometry,
): void {
  const before = heights.join(planeKey, geometry.epoch);
  const measured = models.flatMap((model) => {
    const row = geometryRowById(geometry, model.rowId);
    const part = row && measuredPartOf(row);
    if (!part) return [];
    const isKnown = hasMeasuredHeight(part.policy) || (before.size > 0 && before.has(baseSignatureOf(model)));
    return isKnown ? { row, model } : [];
  });
  heights.retain(planeKey, {
    geometry: measured.map(({ row }) => row),
    signatures: new Map(
      measured.map(({ model }) => [
        model.rowId,
        { revision: model.revision, baseSignature: baseSignatureOf(model) },
      ]),
    ),
  });
}
