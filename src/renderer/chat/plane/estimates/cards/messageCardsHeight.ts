import type { TranscriptEntry } from '../../../../../card-formats/transcriptEntry.ts';
import { serviceClock } from '../../../../platform/timing/serviceClock.ts';
import { type CardFacts, cardModeOf, isCardSuperseded } from '../../../cards/message/cardFacts.ts';
import { cardStackOf } from '../../../cards/message/cardStack.ts';
import { receiptPlaceholderHeight } from '../../../cards/order-outcomes/orderCardHeights.ts';
import { entryTextOf } from '../../../rows/entryTraits.ts';
import { MESSAGE_COLUMN_PX } from '../../messageColumn.ts';
import { proseHeight, withAttached } from '../entryHeights.ts';
import type { ProseMeasurer } from '../proseMeasurer.ts';
import { estimateCardHeight } from './estimateCardHeight.ts';
import { cardMeasures, stackedHeight } from './measures.ts';

interface CardEstimating {
  cardFacts: CardFacts;
  measuredProse: ProseMeasurer | null;
  canAnswerCards: boolean;
}

/** Follows `MessageCards`. Null for an entry of words alone. */
export function messageCardsHeight(entry: TranscriptEntry, options: CardEstimating): number | null {
  const isRepeated = options.cardFacts.receipts.repeatingEntryIds.has(entry.id);
  const partsPx = receiptPartsOf(entry, options) ?? stackPartsOf(entry, options) ?? (isRepeated ? [] : null);
  return partsPx && withAttached(entry, entryTextOf(entry) ?? '', stackedHeight(partsPx, cardMeasures.gapPx));
}

const textHeight = (text: string, { measuredProse }: CardEstimating) =>
  text === '' ? 0 : proseHeight(text, measuredProse);

function receiptPartsOf(entry: TranscriptEntry, options: CardEstimating): number[] | null {
  const { byEntry, repeatingEntryIds } = options.cardFacts.receipts;
  const receipts = byEntry.get(entry.id);
  if (!receipts) return null;
  const text = repeatingEntryIds.has(entry.id) ? '' : (entryTextOf(entry) ?? '');
  return [...receipts.map(receiptPlaceholderHeight), textHeight(text, options)];
}

function stackPartsOf(entry: TranscriptEntry, options: CardEstimating): number[] | null {
  const stack = cardStackOf(entry);
  if (!stack) return null;
  const layout = {
    mode: cardModeOf(options.cardFacts, entry.id, options.canAnswerCards),
    widthPx: options.measuredProse?.rowWidthPx ?? MESSAGE_COLUMN_PX,
    nowMs: serviceClock.now(),
  };
  const cardsPx = stack.cards.map((card, index) =>
    estimateCardHeight(card, {
      ...layout,
      isSuperseded: isCardSuperseded(options.cardFacts, entry.id, index),
    }),
  );
  return [textHeight(stack.lead, options), ...cardsPx];
}
