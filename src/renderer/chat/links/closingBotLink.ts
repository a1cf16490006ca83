import type { TranscriptEntry } from '../../../card-formats/transcriptEntry.ts';
import { agentIdFromLink } from '../../../foundation/model/links/agentIdFromLink.ts';
import { extractSharedBotId } from '../../../foundation/model/links/referenceLinks.ts';
import { entryTextOf } from '../rows/entryTraits.ts';

const CLOSING_LINK = /(https:[^\s()<>]+?)\)?\.?$/;
const LONGEST_LINK = 300;

/** The Bot whose share link ends a Bot's finished message. */
export function closingLinkBotIdOf(entry: TranscriptEntry): string | null {
  if (entry.kind !== 'send-message' || entry.streaming) return null;
  const end = entryTextOf(entry)?.slice(-LONGEST_LINK).trimEnd() ?? '';
  const href = end.includes('/bot/') ? CLOSING_LINK.exec(end)?.[1] : undefined;
  return href?.includes('/bot/') ? (extractSharedBotId(href) ?? agentIdFromLink(href)) : null;
}
