import type { Clock } from '../../../foundation/clock.ts';
import { createDeadlinePolicy, DeadlineExceededError } from '../../../foundation/timing/deadline.ts';
import type { BillingAddress } from '../../client/credits/prepaid.ts';
import type { Totals } from '../client/checkoutPath.ts';
import type { CheckoutOptions, CheckoutState, TaxEstimate } from './checkoutState.ts';
import { failureOf } from './refusals.ts';

const LONGEST_MS = 10_000;

/** Works out the tax for the cart as it is, and drops what comes for an earlier one. */
export function createTaxEstimates(deps: {
  ask: CheckoutOptions['estimateTax'];
  getState(): CheckoutState;
  show(estimate: TaxEstimate | undefined): void;
  clock: Clock;
}) {
  const { ask, getState, show, clock } = deps;
  const soon = createDeadlinePolicy({ name: 'tax-estimate', timeoutMs: LONGEST_MS, clock });
  let requests = 0;
  const estimateAt = async (billingAddress: BillingAddress): Promise<Totals | undefined> => {
    const { cart } = getState();
    if (!ask || !cart) return undefined;
    try {
      return await soon.run(() => ask({ cartId: cart.cartId, billingAddress }));
    } catch (error) {
      throw error instanceof DeadlineExceededError ? new Error('tax estimate timed out') : error;
    }
  };
  return {
    estimateAt,
    async run(): Promise<void> {
      const { cartRevision, cart, billingAddress } = getState();
      const own = ++requests;
      const showOwn = (estimate: TaxEstimate | undefined) => {
        if (own === requests && getState().cartRevision === cartRevision) show(estimate);
      };
      if (!ask || !cart || !billingAddress) return showOwn(undefined);
      showOwn({ status: 'pending' });
      try {
        const estimate = await estimateAt(billingAddress);
        showOwn(estimate && { status: 'ready', estimate });
      } catch (error) {
        showOwn({ status: 'error', error: failureOf(error, undefined) });
      }
    },
  };
}
