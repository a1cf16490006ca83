import { isNonEmptyText, isNumberIn } from '../../foundation/validate/bounded.ts';
import { isOneOf, isUnknownRecord } from '../../foundation/validate/records.ts';
import { withoutAbsent } from '../../foundation/withoutAbsent.ts';
import { type BookedStay, readBookedStay } from '../hotels/stay.ts';
import { type CommerceMoney, travelMoneyOf } from '../money/money.ts';
import type { OrderContact, OrderFlight } from './orderLines.ts';
import { type PurchasePayment, readPurchasePayment } from './payment.ts';
import { PurchaseCardReader } from './purchaseCardReader.ts';
import { PURCHASE_LIMITS } from './purchaseLimits.ts';

const OUTCOMES = ['placed', 'unconfirmed', 'failed'] as const;
const FAILURES = ['card_challenge', 'card_declined', 'price_changed', 'unavailable'] as const;

/** How an order that the user approved has ended. */
export interface PurchaseCard {
  kind: 'purchase';
  v: 1;
  orderId: string;
  outcome: (typeof OUTCOMES)[number];
  orderNumber?: string;
  reason?: string;
  failure?: (typeof FAILURES)[number];
  flights?: OrderFlight[];
  stay?: BookedStay;
  travelers?: string[];
  total?: CommerceMoney;
  payment?: Exclude<PurchasePayment, { method: 'none' }>;
  contact?: OrderContact;
  manageUrl?: string;
  chargedAtMs: number;
}

/** Money may have moved, so only the envelope can refuse the card; any other bad field is left out. */
export function readPurchaseCard(value: unknown): PurchaseCard | undefined {
  if (!isUnknownRecord(value) || value.kind !== 'purchase' || !isNumberIn(value.v, 1)) return undefined;
  const { orderId, outcome, failure, chargedAtMs } = value;
  if (!isNonEmptyText(orderId) || !isOneOf(OUTCOMES, outcome)) return undefined;
  if (!isNumberIn(chargedAtMs, -Number.MAX_VALUE)) return undefined;

  const { chars } = PURCHASE_LIMITS;
  const reader = new PurchaseCardReader({ strict: false });
  const isFailed = outcome === 'failed';
  const flights = reader.flights(value.flights);
  const total = outcome === 'placed' ? reader.money('total', value.total) : undefined;
  const payment = outcome === 'placed' ? readPurchasePayment(value.payment) : undefined;
  return withoutAbsent({
    kind: 'purchase' as const,
    v: 1 as const,
    orderId,
    outcome,
    orderNumber: reader.text('orderNumber', value.orderNumber, chars.orderNumber, 'optional'),
    reason: reader.text('reason', value.reason, chars.reason, 'optional'),
    failure: isFailed && isOneOf(FAILURES, failure) ? failure : undefined,
    flights,
    stay: flights ? undefined : readBookedStay(value.stay, total && travelMoneyOf(total)),
    travelers: reader.travelers(value.travelers),
    total,
    payment: payment?.method === 'none' ? undefined : payment,
    contact: isFailed ? undefined : reader.contact(value.contact),
    manageUrl: isFailed ? undefined : reader.url('manageUrl', value.manageUrl, 'optional'),
    chargedAtMs,
  });
}
