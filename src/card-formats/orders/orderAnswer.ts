// The user's answer to an order goes to the Bot as a message in fixed English. The card reads that message back
// to show what was chosen, so whatever is written here must read as the same choice. It names the total that the user
// has confirmed, so that nobody orders for another one. Answers from before that are read too.
import { isUnknownRecord } from '../../foundation/validate/records.ts';
import { withoutAbsent } from '../../foundation/withoutAbsent.ts';
import { numberIn, optional, passes, record } from '../checks/checks.ts';
import { type CommerceMoney, currencyCode } from '../money/money.ts';
import { formatMoneyText } from '../money/moneyText.ts';
import { offeredShipTo, type ShipTo, shipToText, splitShipTo } from './orderLines.ts';
import { type PurchasePayment, readPurchasePayment, WALLET_METHODS } from './payment.ts';

/** As it was before it named the total. */
export const ORDER_CONFIRM_ANSWER = 'Yes, place this order.';
export const ORDER_CANCEL_ANSWER = 'No, cancel this order.';
const PREFIX = 'Place this order and pay with ';
const ANSWERS = /^(?:Yes, place this order(?: for .+)?|Place this order(?: for .+)? and pay with .+)\.$/s;
const SUFFIX = '.';
const SHIP_TO_MARKER = '. Ship it to: ';
const NO_SHIPPING_MARKER = '. There is nothing to ship';

const orderTotal = record({ amount: numberIn(0), currency: currencyCode });

const METHOD_NAMES = {
  none: 'no payment method',
  zell_money: 'Zell Money',
  stripe_link: 'Stripe Link',
  shop_pay: 'Shop Pay',
};

export interface OrderAnswerChoice {
  /** Absent when nothing is to be shipped. */
  shipTo?: ShipTo;
  payment: PurchasePayment;
}

/** The choice that a widget's order proposes. Undefined unless the widget holds an order that can be read. */
function offeredChoiceOf(widget: unknown): OrderAnswerChoice | undefined {
  if (!isUnknownRecord(widget) || !isUnknownRecord(widget.order)) return undefined;
  const { shipTo } = widget.order;
  const payment = readPurchasePayment(widget.order.payment);
  return payment && passes(optional(offeredShipTo), shipTo) ? withoutAbsent({ shipTo, payment }) : undefined;
}

/** The Bot wrote these; with punctuation, one could hold a marker and so choose the address. */
const bare = (text: string) => text.replace(/[^\p{L}\p{N}_-]+/gu, ' ').trim();

function paymentText(payment: PurchasePayment): string {
  if (!('last4' in payment)) return METHOD_NAMES[payment.method];
  // The vault doesn't know every network.
  const card = `${bare(payment.brand) || 'Card'} ending in ${bare(payment.last4)}`;
  if (payment.method === 'link') return `${card} (through Link)`;
  return payment.cardId === undefined ? card : `${card} (card ${payment.cardId.replace(/\s/g, '')})`;
}

function readPaymentText(text: string, offered: PurchasePayment): PurchasePayment | undefined {
  if (text === paymentText(offered)) return offered;
  const method = (['none', ...WALLET_METHODS] as const).find((each) => METHOD_NAMES[each] === text);
  if (method) return { method };
  const [, brand, last4, link, cardId] =
    /^([^()]{1,80}) ending in ([^\s()]+)(?: \((?:(through Link)|card (\S+))\))?$/.exec(text) ?? [];
  return readPurchasePayment({ method: link ? 'link' : 'vault_card', brand, last4, cardId });
}

const withTotal = (answer: string, total: CommerceMoney): string =>
  answer.replace('this order', () => `this order for ${formatMoneyText(total, 'en')}`);

/** Confirms the order as it was offered. */
export const orderConfirmAnswerOf = (total: CommerceMoney): string => withTotal(ORDER_CONFIRM_ANSWER, total);

export const orderAnswerOf = ({ shipTo, payment }: OrderAnswerChoice, total: CommerceMoney): string =>
  withTotal(PREFIX, total) +
  paymentText(payment) +
  (shipTo ? SHIP_TO_MARKER + shipToText(shipTo) : NO_SHIPPING_MARKER) +
  SUFFIX;

/** The answer without the order's total. One that names another total stays as it is, and then counts as no answer. */
function withoutTotalOf(widget: unknown, answer: string): string {
  const order = isUnknownRecord(widget) && isUnknownRecord(widget.order) ? widget.order : {};
  if (!passes(orderTotal, order.total)) return answer;
  const { total } = order;
  return [ORDER_CONFIRM_ANSWER, PREFIX].reduce((text, opening) => {
    const named = withTotal(opening, total);
    return text.startsWith(named) ? opening + text.slice(named.length) : text;
  }, answer);
}

/** Whether a text is one of the order card's own answers, which the card shows by itself. */
export const isOrderAnswer = (text: string): boolean => text === ORDER_CANCEL_ANSWER || ANSWERS.test(text);

/** Undefined for the cancel answer, for another total, and for anything that the user wrote themselves. */
export function orderAnswerChoiceOf(widget: unknown, given: string): OrderAnswerChoice | undefined {
  const answer = withoutTotalOf(widget, given);
  const offered = offeredChoiceOf(widget);
  if (!offered || answer === ORDER_CONFIRM_ANSWER) return offered;
  if (!answer.startsWith(PREFIX) || !answer.endsWith(SUFFIX)) return undefined;
  const middle = answer.slice(PREFIX.length, -SUFFIX.length);

  const markerAt = middle.indexOf(SHIP_TO_MARKER);
  if (markerAt === -1) {
    if (!middle.endsWith(NO_SHIPPING_MARKER)) return undefined;
    const payment = readPaymentText(middle.slice(0, -NO_SHIPPING_MARKER.length), offered.payment);
    return payment && { payment };
  }
  const line = middle.slice(markerAt + SHIP_TO_MARKER.length);
  const shipTo = offered.shipTo && line === shipToText(offered.shipTo) ? offered.shipTo : splitShipTo(line);
  const payment = readPaymentText(middle.slice(0, markerAt), offered.payment);
  return shipTo && payment && { shipTo, payment };
}
