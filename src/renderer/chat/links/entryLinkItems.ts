import { cardListOf } from '../../../card-formats/entryCards.ts';
import type { TranscriptEntry } from '../../../card-formats/transcriptEntry.ts';
import { singleLinkParagraph } from '../../client/rich-text/singleLink.ts';
import { entryTextOf, roleClassOf } from '../rows/entryTraits.ts';
import { type LinkItems, linkItemOf, linkItemsOf, readLoneLink } from './linkItems.ts';

/**
 * The links of a message that are drawn as cards: those that close a Bot's finished text, or the one that is all a
 * person wrote. A card reads its page unasked, so views draw none for other people's messages.
 */
export function entryLinkItemsOf(entry: TranscriptEntry): LinkItems | null {
  const text = entryTextOf(entry);
  if (text === null) return null;
  if (entry.kind === 'send-message') return entry.streaming || cardListOf(entry) ? null : linkItemsOf(text);
  if (entry.kind !== 'message' || roleClassOf(entry) !== 'user' || !text.includes('https:')) return null;
  const url = entry.richText ? singleLinkParagraph(entry.richText) : null;
  const item = entry.richText ? url && linkItemOf(url) : readLoneLink(text.trim());
  return item ? { leadIn: '', layout: 'card', items: [item] } : null;
}
