import { isNonEmptyText } from '../../foundation/validate/bounded.ts';
import { isUnknownRecord } from '../../foundation/validate/records.ts';
import { type Check, flag, listOf, optional, passes, textUpTo } from '../checks/checks.ts';
import { epochMs } from '../checks/commonFields.ts';
import { type FlightFare, fare } from '../flights/offer.ts';
import { type BookedStay, readBookedStay } from '../hotels/stay.ts';
import { type CommerceMoney, isInCurrencyOf, travelMoneyOf } from '../money/money.ts';
import {
  type OrderCharge,
  type OrderContact,
  type OrderFlight,
  type OrderGift,
  type OrderItem,
  type OrderPromo,
  offeredShipTo,
  type ShipTo,
} from './orderLines.ts';
import { type BulkPayment, type PurchasePayment, readBulkPayments, readPurchasePayment } from './payment.ts';
import type { PurchaseCard } from './purchase.ts';
import { PurchaseCardReader } from './purchaseCardReader.ts';
import { PURCHASE_LIMITS } from './purchaseLimits.ts';

/** What a Bot asked the user to approve. */
export interface Order {
  orderId: string;
  merchant: { name: string; url?: string; logoUrl?: string };
  items: OrderItem[];
  charges: OrderCharge[];
  total?: CommerceMoney;
  /** What is paid separately with this one approval, in the place of items. */
  bulkPayments?: BulkPayment[];
  payment?: PurchasePayment;
  shipTo?: ShipTo;
  /** False when there is nothing to ship. */
  requiresShipping?: boolean;
  gift?: OrderGift;
  promo?: OrderPromo;
  flights?: OrderFlight[];
  fare?: FlightFare;
  travelers?: string[];
  /** What else is passed on of each traveler, such as the date of birth; empty where there is nothing. */
  travelerDetails?: string[];
  stay?: BookedStay;
  contact?: OrderContact;
  manageUrl?: string;
  /** Until when the price holds, and until when the merchant's checkout does. */
  priceExpiresAtMs?: number;
  expiresAtMs?: number;
}

export interface ReadOrder extends Order {
  /** Whether all that the Bot wrote can be shown. Otherwise the user can't know what they would pay for. */
  isWhole: boolean;
}

/** All or none: with one left out, the others would stand beside the wrong names. */
const travelerDetails = optional(
  listOf(textUpTo(PURCHASE_LIMITS.chars.detail), 0, PURCHASE_LIMITS.travelers),
);

/** The `order` of a widget. Money may have moved, so a bad field is left out and refuses nothing. */
export function readOrder(value: unknown): ReadOrder | undefined {
  if (!isUnknownRecord(value) || !isNonEmptyText(value.orderId) || !isUnknownRecord(value.merchant))
    return undefined;
  const reader = new PurchaseCardReader({ strict: false });
  const { chars } = PURCHASE_LIMITS;
  const name = reader.text('merchant.name', value.merchant.name, chars.label, 'required');
  if (!name) return undefined;
  const given = <Value>(label: string, check: Check<Value>) =>
    reader.checked(label, value[label], optional(check), 'as declared');
  const total = reader.money('total', value.total);
  const order: Order = {
    orderId: value.orderId,
    merchant: {
      name,
      url: reader.url('merchant.url', value.merchant.url, 'required'),
      logoUrl: reader.picture('merchant.logoUrl', value.merchant.logoUrl),
    },
    items: reader.list('items', value.items, 0, (label, item) => reader.item(label, item)) ?? [],
    charges: reader.list('charges', value.charges, 0, (label, charge) => reader.charge(label, charge)) ?? [],
    total,
    bulkPayments: total && readBulkPayments(value.bulkPayments, total.currency),
    payment: readPurchasePayment(value.payment),
    shipTo: given('shipTo', offeredShipTo),
    requiresShipping: given('requiresShipping', flag),
    gift: reader.gift(value.gift, true),
    promo: reader.promo(value.promo),
    flights: reader.flights(value.flights),
    fare: given('fare', fare),
    travelers: reader.travelers(value.travelers),
    travelerDetails: passes(travelerDetails, value.travelerDetails) ? value.travelerDetails : undefined,
    stay: readBookedStay(value.stay, total && travelMoneyOf(total)),
    contact: reader.contact(value.contact),
    manageUrl: reader.picture('manageUrl', value.manageUrl),
    priceExpiresAtMs: given('priceExpiresAtMs', epochMs),
    expiresAtMs: given('expiresAtMs', epochMs),
  };
  return { ...order, isWhole: reader.errors.length === 0 && isCheckout(order, value) };
}

function isCheckout(order: Order, given: Record<string, unknown>): boolean {
  const { total, payment, items, charges, flights, stay, bulkPayments, promo } = order;
  if (!total || total.amount < 0 || !payment) return false;
  const hasRead = (['stay', 'bulkPayments'] as const).every(
    (field) => given[field] === undefined || order[field] !== undefined,
  );
  const isEmpty = items.length === 0 && !flights && !stay && !bulkPayments;
  const amounts = [...items, ...charges].map(({ amount }) => amount);
  if (promo?.outcome === 'applied') amounts.push(promo.saved);
  return hasRead && !isEmpty && amounts.every((amount) => isInCurrencyOf(total, amount));
}

/** The site that is paid, as its address names it: a text of the Bot's could name another. */
export const siteOfOrder = ({ merchant }: Pick<Order, 'merchant'>): string =>
  URL.parse(merchant.url ?? '')?.host.replace(/^www\./, '') ?? '';

/** Once a price or the checkout has run out, the user would pay something other than what is shown. */
export const hasOrderExpired = (
  { priceExpiresAtMs = Infinity, expiresAtMs = Infinity }: Order,
  nowMs: number,
): boolean => Math.min(priceExpiresAtMs, expiresAtMs) <= nowMs;

const OUTCOME_WORDS = {
  placed: 'Order placed',
  unconfirmed: 'Order not yet confirmed',
  failed: 'Order failed',
};

/** The line that stands for a purchase in the Bot's text. Fixed English. */
export function purchaseLineOf(
  { merchant }: Pick<Order, 'merchant'>,
  { outcome, orderNumber }: Pick<PurchaseCard, 'outcome' | 'orderNumber'>,
): string {
  return `- ${OUTCOME_WORDS[outcome]} at ${merchant.name}${orderNumber ? ` (order ${orderNumber})` : ''}`;
}
