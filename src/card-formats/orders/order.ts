import { isNonEmptyText } from '../../foundation/validate/bounded.ts';
import { isUnknownRecord } from '../../foundation/validate/records.ts';
import { type BookedStay, readBookedStay } from '../hotels/stay.ts';
import { type CommerceMoney, travelMoneyOf } from '../money/money.ts';
import type { OrderCharge, OrderContact, OrderFlight, OrderItem } from './orderLines.ts';
import { type PurchasePayment, readPurchasePayment } from './payment.ts';
import type { PurchaseCard } from './purchase.ts';
import { PurchaseCardReader } from './purchaseCardReader.ts';
import { PURCHASE_LIMITS } from './purchaseLimits.ts';

/** What a Bot asked the user to approve, as far as a receipt shows it. */
// LATER(commerce): what only the checkout form shows: address, gift, promotion and expiry.
export interface Order {
  orderId: string;
  merchant: { name: string; logoUrl?: string };
  items: OrderItem[];
  charges: OrderCharge[];
  total?: CommerceMoney;
  payment?: PurchasePayment;
  flights?: OrderFlight[];
  stay?: BookedStay;
  contact?: OrderContact;
  manageUrl?: string;
}

/** The `order` of a widget. Money may have moved, so a bad field is left out and refuses nothing. */
export function readOrder(value: unknown): Order | undefined {
  if (!isUnknownRecord(value) || !isNonEmptyText(value.orderId) || !isUnknownRecord(value.merchant))
    return undefined;
  const reader = new PurchaseCardReader({ strict: false });
  const name = reader.text('merchant.name', value.merchant.name, PURCHASE_LIMITS.chars.label, 'required');
  if (!name) return undefined;
  const total = reader.money('total', value.total);
  return {
    orderId: value.orderId,
    merchant: { name, logoUrl: reader.url('merchant.logoUrl', value.merchant.logoUrl, 'optional') },
    items: reader.list('items', value.items, 0, (label, item) => reader.item(label, item)) ?? [],
    charges: reader.list('charges', value.charges, 0, (label, charge) => reader.charge(label, charge)) ?? [],
    total,
    payment: readPurchasePayment(value.payment),
    flights: reader.flights(value.flights),
    stay: readBookedStay(value.stay, total && travelMoneyOf(total)),
    contact: reader.contact(value.contact),
    manageUrl: reader.url('manageUrl', value.manageUrl, 'optional'),
  };
}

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
