import { texts } from '../../../platform/messages/activeCatalog.ts';
import {
  cardFrameHeight,
  cardMeasures,
  cardRowHeight,
  cardSectionHeight,
  priceBreakdownHeight,
  wrappedLineCount,
} from '../../plane/estimates/cards/measures.ts';
import { lineItemSummaryOf } from './lineItems.ts';
import { receiptHeadlineOf } from './receiptHeadline.ts';
import type { Receipt } from './receipts.ts';
import { receiptOrderOf, receiptStatusOf } from './receiptStatus.ts';

const HEADLINE_CHARACTERS = 90;
const CONTACT_PX = 60;

/** Follows `commerce/orders/ReceiptCard.tsx`. */
export function receiptPlaceholderHeight(receipt: Receipt): number {
  const { headerPx, linePx, footerPx } = cardMeasures;
  const status = receiptStatusOf(receipt);
  const headlinePx = linePx * wrappedLineCount(receiptHeadlineOf(status, texts.get()), HEADLINE_CHARACTERS);
  const topPx = [headerPx, cardSectionHeight(headlinePx, status.kind === 'unconfirmed' ? linePx : 0)];
  if (status.kind === 'cancelled' || status.kind === 'failed') return cardFrameHeight(...topPx);

  const order = receiptOrderOf(receipt);
  const summary = lineItemSummaryOf(order);
  const priceRows = order.charges.length + (summary?.subtotalCents == null ? 0 : 1);
  const contents = summary?.contents;
  const rows = order.stay ? 1 : (contents?.kind === 'flights' ? contents.legs : order.items).length;
  return cardFrameHeight(
    ...topPx,
    rows && rows * (cardRowHeight(1) + cardMeasures.rulePx) - cardMeasures.rulePx,
    order.total ? cardSectionHeight(priceBreakdownHeight(priceRows)) : 0,
    order.contact ? cardSectionHeight(CONTACT_PX) : 0,
    order.manageUrl ? footerPx : 0,
  );
}
