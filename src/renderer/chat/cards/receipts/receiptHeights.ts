import type { BookedStay } from '../../../../card-formats/hotels/stay.ts';
import { texts } from '../../../platform/messages/activeCatalog.ts';
import {
  cardFrameHeight,
  cardMeasures,
  cardRowHeight,
  cardSectionHeight,
  priceBreakdownHeight,
  stackedHeight,
} from '../../plane/estimates/cards/measures.ts';
import { countLinesByColumns } from '../../rows/estimates/columns.ts';
import { lineItemSummaryOf } from './lineItems.ts';
import { receiptHeadlineOf } from './receiptHeadline.ts';
import type { Receipt } from './receipts.ts';
import { type ReceiptStatus, receiptOrderOf, receiptStatusOf } from './receiptStatus.ts';
import { stayBookingStepsOf, stayFactsOf } from './stayTexts.ts';

const HEADLINE_CHARACTERS = 90;
const CONTACT_PX = 60;

/** Follows `commerce/orders/ReceiptCard.tsx`. */
export function receiptPlaceholderHeight(receipt: Receipt): number {
  const { headerPx, linePx, footerPx } = cardMeasures;
  const status = receiptStatusOf(receipt);
  const headlinePx =
    linePx * countLinesByColumns(receiptHeadlineOf(status, texts.get()), HEADLINE_CHARACTERS);
  const topPx = [headerPx, cardSectionHeight(headlinePx, status.kind === 'unconfirmed' ? linePx : 0)];
  const order = receiptOrderOf(receipt);
  if (status.kind === 'cancelled') return cardFrameHeight(...topPx);
  if (status.kind === 'failed') return cardFrameHeight(...topPx, order.flights ? footerPx : 0);

  const summary = lineItemSummaryOf(order);
  const priceRows = order.charges.length + (summary?.subtotalCents == null ? 0 : 1);
  const contents = summary?.contents;
  const rows = (contents?.kind === 'flights' ? contents.legs : order.items).length;
  return cardFrameHeight(
    ...topPx,
    order.stay
      ? stayReceiptPlaceholderHeight(order.stay, status)
      : rows && rows * (cardRowHeight(1) + cardMeasures.rulePx) - cardMeasures.rulePx,
    order.total ? cardSectionHeight(priceBreakdownHeight(priceRows)) : 0,
    order.contact ? cardSectionHeight(CONTACT_PX) : 0,
    order.manageUrl ? footerPx : 0,
  );
}

function stayReceiptPlaceholderHeight(stay: BookedStay, status: ReceiptStatus): number {
  const isPlaced = status.kind === 'placed';
  const rows = isPlaced ? stayFactsOf(stay, texts.get()) : stayBookingStepsOf(stay, true, texts.get());
  return stackedHeight(
    [
      isPlaced ? cardRowHeight(1, cardMeasures.thumbnailPx) : 0,
      ...rows.map(({ detail }) => cardRowHeight(detail ? 1 : 0)),
    ],
    cardMeasures.rulePx,
  );
}
