import { isUnknownRecord } from '../../foundation/validate/records.ts';
import {
  type Checked,
  listOf,
  matching,
  oneOf,
  optional,
  readerOf,
  record,
  textUpTo,
  wholeNumberIn,
  wordsUpTo,
} from '../checks/checks.ts';
import { isWebAddress } from '../checks/commonFields.ts';
import { currencyCode, minorDigitsOf, type TravelMoney } from '../money/money.ts';
import { CHARGE_KINDS, type OrderCharge, type OrderFlight, type OrderItem } from './orderLines.ts';
import { PurchaseCardReader } from './purchaseCardReader.ts';
import { PURCHASE_LIMITS } from './purchaseLimits.ts';

const { chars } = PURCHASE_LIMITS;

const lineItem = record({
  kind: oneOf(['item', ...CHARGE_KINDS]),
  label: wordsUpTo(chars.title),
  detail: optional(textUpTo(chars.detail)),
  quantity: optional(wholeNumberIn(1)),
  /** Below zero only for a discount. */
  amountCents: wholeNumberIn(Number.MIN_SAFE_INTEGER),
  imageUrl: optional(textUpTo(chars.url)),
});

const readFields = readerOf(
  {
    requestId: matching(/^\S+$/),
    status: wordsUpTo(chars.label),
    denialMessage: optional(textUpTo(chars.reason)),
    amountCents: wholeNumberIn(1),
    /** What the Bot had asked for before the price changed. */
    previousAmountCents: optional(wholeNumberIn(0)),
    currency: currencyCode,
    merchantName: wordsUpTo(chars.label),
    merchantUrl: optional(textUpTo(chars.url)),
    context: optional(textUpTo(chars.reason)),
    lineItems: optional(listOf(lineItem, 0, 100)),
    networkId: optional(matching(/^\S+$/)),
  },
  {
    lineItems: ({ lineItems = [] }) =>
      lineItems.every(({ kind, amountCents }) => kind === 'discount' || amountCents >= 0),
  },
);

/** A Bot's request to pay a merchant with a single-use card. */
export interface SpendRequest {
  requestId: string;
  /** "pending", or how it was answered. */
  status: string;
  denialMessage?: string | undefined;
  merchant: { name: string; url?: string | undefined };
  /** What the payment is for, in the Bot's words. */
  context?: string | undefined;
  total: TravelMoney;
  earlierTotal?: TravelMoney;
  items: OrderItem[];
  charges: OrderCharge[];
  flights?: OrderFlight[] | undefined;
  networkId?: string | undefined;
}

/** Bots may leave out the protocol. A text without a dot, such as "N/A", names no site. */
const siteAddressOf = (site: string) =>
  site.includes('.') ? site.replace(/^(?!\w+:\/\/)/, 'https://') : undefined;

/** Undefined when any part of it can't be shown: the user would approve what they haven't seen. */
export function readSpendRequest(value: unknown): SpendRequest | undefined {
  const read = readFields(value);
  if (!read || !isUnknownRecord(value)) return undefined;
  const merchantUrl = siteAddressOf(read.merchantUrl?.trim() ?? '');
  if (merchantUrl && !isWebAddress(merchantUrl)) return undefined;
  const reader = new PurchaseCardReader({ strict: false });
  const flights = reader.flights(value.flights);
  if (reader.errors.length > 0) return undefined;

  const { currency, previousAmountCents: earlier, lineItems = [] } = read;
  const moneyOf = (cents: number) => ({ amount: cents / 10 ** minorDigitsOf(currency), currency });
  const partsOf = ({ label, detail, quantity, amountCents, imageUrl }: Checked<typeof lineItem>) => ({
    item: {
      title: label,
      detail,
      quantity,
      amount: moneyOf(amountCents),
      imageUrl: reader.picture('imageUrl', imageUrl),
    },
    charge: { label, detail, amount: moneyOf(amountCents) },
  });
  return {
    requestId: read.requestId,
    status: read.status,
    denialMessage: read.denialMessage,
    merchant: { name: read.merchantName, url: merchantUrl },
    context: read.context,
    total: { minor: read.amountCents, currency },
    ...(earlier !== undefined &&
      earlier !== read.amountCents && { earlierTotal: { minor: earlier, currency } }),
    items: lineItems.flatMap((line) => (line.kind === 'item' ? partsOf(line).item : [])),
    charges: lineItems.flatMap((line) =>
      line.kind === 'item' ? [] : { kind: line.kind, ...partsOf(line).charge },
    ),
    flights,
    networkId: read.networkId,
  };
}
