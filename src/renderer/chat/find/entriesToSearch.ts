import { isHiddenEntry } from '../../../card-formats/hiddenEntries.ts';
import type { TranscriptEntry } from '../../../card-formats/transcriptEntry.ts';
import { receiptsIndexOf } from '../cards/order-outcomes/receipts.ts';
import { collectEntryLinks } from '../rows/entryLinks.ts';
import { isShownElsewhere } from '../rows/foldStep.ts';

/** Leaves out the entries whose words stand in no row, such as the answer that an order's card shows. */
export function entriesToSearch(entries: readonly TranscriptEntry[]): readonly TranscriptEntry[] {
  const context = { options: {}, links: collectEntryLinks(entries, {}) };
  const { repeatingEntryIds } = receiptsIndexOf(entries);
  return entries.filter(
    (entry) => !isHiddenEntry(entry) && !isShownElsewhere(entry, context) && !repeatingEntryIds.has(entry.id),
  );
}
