import { cardListOf } from '../../../../card-formats/entryCards.ts';
import type { ResultCard } from '../../../../card-formats/resultCard.ts';
import type { TranscriptEntry } from '../../../../card-formats/transcriptEntry.ts';
import { entryTextOf } from '../../rows/entryTraits.ts';
import { partsOfKind } from '../cardKinds.ts';
import { cardSegmentsOf, leadOf } from '../inlineCards.ts';

/** A message as it is drawn: the text before its closing list, and the cards in that list's place. */
export interface CardStack {
  lead: string;
  cards: readonly ResultCard[];
}

/** Null when the message is shown as plain prose. */
export function cardStackOf(entry: TranscriptEntry): CardStack | null {
  const list = cardListOf(entry);
  if (!list) return null;
  const content = entryTextOf(entry) ?? '';
  const cards = list.items.map(({ card }) => card);
  if (!cards.every(({ kind }) => partsOfKind(kind))) return null;
  const isShipments = cards.every(({ kind }) => kind === 'shipment') && content.startsWith('- ', list.start);
  if (!isShipments && !cardSegmentsOf({ content, cards: list })) return null;
  return { lead: leadOf(content, list), cards };
}
