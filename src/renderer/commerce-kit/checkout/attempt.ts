import { parseJsonOrUndefined } from '../../../foundation/validate/json.ts';
import { flag, number, text } from '../../../foundation/validate/namedValidators.ts';
import { type Checked, rpcArray, rpcObject, rpcOptional } from '../../../foundation/validate/rpcValidator.ts';

const money = rpcObject({ currencyCode: text, unitMicros: number });
const address = rpcObject({
  regionCode: text,
  postalCode: text,
  administrativeAreaCode: rpcOptional(text),
  addressLines: rpcOptional(rpcArray(text)),
  locality: rpcOptional(text),
});

const attempt = rpcObject({
  platform: text,
  /** As entered, and then as saved. */
  paymentMethodId: text,
  isNew: rpcOptional(flag),
  /** In the place of a payment method. */
  storeProof: rpcOptional(text),
  attachKey: text,
  attemptKey: text,
  /** How often the buyer was asked something. */
  rounds: number,
  /** What the buyer has agreed to. */
  expected: rpcObject({ total: money, expiresAt: number, pricingId: rpcOptional(text) }),
  billingAddress: rpcOptional(address),
  addressFromMethod: rpcOptional(flag),
  quotedTotals: rpcOptional(rpcObject({ subtotal: money, tax: money, total: money })),
  billingEmail: rpcOptional(text),
  businessDetails: rpcOptional(
    rpcObject({
      billingName: rpcOptional(text),
      taxId: rpcOptional(rpcObject({ type: text, value: text })),
    }),
  ),
  statedBusinessDetails: rpcOptional(flag),
  /** The id of the card provider's open question. */
  setupIntentId: rpcOptional(text),
  /** Set once the cart may have been charged. */
  cartId: rpcOptional(text),
  /** Set once the service knows of the purchase. */
  purchaseId: rpcOptional(text),
});

/** A payment under way: all that it takes to go on with it, and not to begin another. */
export type Attempt = Checked<typeof attempt>;

/**
 * Keeps a payment while its buyer is on another page, or starts this one anew. It belongs to one account and one offer,
 * and no other finds it.
 */
export function createAttemptKeeper(
  storage: Pick<Storage, 'getItem' | 'setItem' | 'removeItem'>,
  { account, pricingId }: { account: string; pricingId: string },
) {
  const key = `commerce-checkout/${account}/${pricingId}`;
  return {
    read(): Attempt | undefined {
      const kept = attempt.check(parseJsonOrUndefined(storage.getItem(key) ?? ''), []);
      return kept.ok ? kept.value : undefined;
    },
    keep(next: Attempt | undefined): void {
      if (next) storage.setItem(key, JSON.stringify(next));
      else storage.removeItem(key);
    },
  };
}
export type AttemptKeeper = ReturnType<typeof createAttemptKeeper>;
