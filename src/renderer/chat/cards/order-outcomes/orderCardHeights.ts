import type { BookedStay } from '../../../../card-formats/hotels/stay.ts';
import type { Order } from '../../../../card-formats/orders/order.ts';
import type { SendMessageEntry } from '../../../../card-formats/transcriptEntry.ts';
import { texts } from '../../../platform/messages/activeCatalog.ts';
import {
  cardFrameHeight,
  cardMeasures,
  cardRowHeight,
  cardSectionHeight,
  stackedHeight,
} from '../../plane/estimates/cards/measures.ts';
import { countLinesByColumns } from '../../rows/estimates/columns.ts';
import { receiptHeadlineOf } from './receiptHeadline.ts';
import type { Receipt } from './receipts.ts';
import { type ReceiptStatus, receiptOrderOf, receiptStatusOf } from './receiptStatus.ts';
import { stayBookingStepsOf, stayFactsOf } from './stayTexts.ts';

const HEADLINE_CHARACTERS = 90;
const FACT_CHARACTERS = 46;
const STEP_CHARACTERS = 55;
const CONTACT_PX = 60;
const HEADER_PX = 58;
/** The one line that is left of an answered order. */
const SETTLED_PX = 24;

// Sizes as in `commerce/payments/payments.css`.
/** The rows of what is bought. */
export const itemRowsHeight = (count: number): number => (count === 0 ? 0 : count * 52);
/** Lines of a label and a value. */
export const detailLinesHeight = (count: number): number => (count === 0 ? 0 : 18 + count * 24);

const CHOICE_PX = 32;

/** Follows `commerce/orders/OrderCheckoutCard.tsx`: the open form, or the line that is left of it. */
export function orderCardHeight(order: Order, entry: SendMessageEntry): number {
  const isOpen = entry.respondedValue === undefined && !entry.widgetDismissed && !entry.widgetSkipped;
  if (!isOpen) return SETTLED_PX;
  const { items, bulkPayments = [], flights = [], stay, charges, contact, travelers, gift } = order;
  const choices = flights.length > 0 || stay || order.requiresShipping === false ? 1 : 2;
  return cardFrameHeight(
    HEADER_PX,
    itemRowsHeight(items.length + bulkPayments.length),
    ...flights.map(() => cardRowHeight(1)),
    flights.length > 0 ? 2 * cardSectionHeight(2 * cardMeasures.linePx) : 0,
    stay ? stayFactsHeight(stay) : 0,
    gift ? cardSectionHeight(4 * cardMeasures.linePx) : 0,
    contact || travelers
      ? cardSectionHeight(contact ? CONTACT_PX : 0, travelers ? cardMeasures.linePx : 0)
      : 0,
    12 + choices * CHOICE_PX,
    detailLinesHeight(charges.length + 1),
    40,
  );
}

/** Follows `commerce/orders/OrderOutcomeCard.tsx`. */
export function receiptPlaceholderHeight(receipt: Receipt): number {
  const { linePx, footerPx } = cardMeasures;
  const status = receiptStatusOf(receipt);
  const order = receiptOrderOf(receipt);
  const headline = receiptHeadlineOf(status, texts.get());
  const endPx = cardSectionHeight(linePx * countLinesByColumns(headline, HEADLINE_CHARACTERS), linePx);
  if (!('settled' in status))
    return cardFrameHeight(HEADER_PX, endPx, status.kind === 'failed' && order.flights ? footerPx : 0);

  const { items, flights, stay } = order;
  const lines = order.charges.length + (status.orderNumber ? 1 : 0) + (order.total ? 1 : 0);
  return cardFrameHeight(
    HEADER_PX,
    status.kind === 'placed' ? 0 : endPx,
    stay ? stayReceiptPlaceholderHeight(stay, status) : 0,
    ...(flights ?? []).map(() => cardRowHeight(1)),
    stay || flights ? 0 : itemRowsHeight(items.length),
    detailLinesHeight(lines),
    order.contact ? cardSectionHeight(CONTACT_PX) : 0,
    order.manageUrl ? footerPx : 0,
  );
}

function stayReceiptPlaceholderHeight(stay: BookedStay, status: ReceiptStatus): number {
  if (status.kind === 'placed') return stayFactsHeight(stay);
  const steps = stayBookingStepsOf(stay, true, texts.get());
  return stackedRows(steps.map(({ label, detail = '' }) => wrappedRowHeight(label, detail, STEP_CHARACTERS)));
}

const stayFactsHeight = (stay: BookedStay) =>
  stackedRows([
    cardRowHeight(1, cardMeasures.thumbnailPx),
    ...stayFactsOf(stay, texts.get()).map(({ title, detail }) =>
      wrappedRowHeight(title, detail, FACT_CHARACTERS),
    ),
  ]);

const stackedRows = (rowsPx: readonly number[]) => stackedHeight(rowsPx, cardMeasures.rulePx);

/** These rows wrap where others are cut off. */
function wrappedRowHeight(title: string, detail: string, characters: number): number {
  const { linePx, smallLinePx } = cardMeasures;
  const furtherTitlePx = (countLinesByColumns(title, characters) - 1) * linePx;
  return cardRowHeight(furtherTitlePx / smallLinePx + (detail ? countLinesByColumns(detail, characters) : 0));
}
