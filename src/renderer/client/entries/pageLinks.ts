import type { SendMessageEntry, TranscriptEntry } from '../../../card-formats/transcriptEntry.ts';
import { isUnknownRecord } from '../../../foundation/validate/records.ts';

const NO_LINKS: ReadonlySet<string> = new Set();

/** The canvas that a message links to, or shows. */
export function canvasIdOf({ message }: SendMessageEntry, field: 'link' | 'target'): string | null {
  const page = message[field];
  const canvasId = isUnknownRecord(page) && isUnknownRecord(page.locator) ? page.locator.canvasId : null;
  return typeof canvasId === 'string' ? canvasId : null;
}

/** The ids of links to a page that a later message shows itself. */
export function collectPageLinksShownAsWidgets(
  entries: readonly TranscriptEntry[],
  accepts: (link: SendMessageEntry) => boolean,
): ReadonlySet<string> {
  const linksByCanvas = new Map<string, string[]>();
  const shown = new Set<string>();
  for (const entry of entries) {
    if (entry.kind !== 'send-message' || entry.streaming) continue;
    const targeted = canvasIdOf(entry, 'target');
    if (targeted !== null) {
      for (const id of linksByCanvas.get(targeted) ?? []) shown.add(id);
      linksByCanvas.delete(targeted);
    }
    const linked = canvasIdOf(entry, 'link');
    if (linked === null || !accepts(entry)) continue;
    const links = linksByCanvas.get(linked) ?? [];
    links.push(entry.id);
    linksByCanvas.set(linked, links);
  }
  return shown.size > 0 ? shown : NO_LINKS;
}
