import type { CartOutcome } from '../../client/cart/cart.ts';

export interface CheckoutSteps {
  hold(checkoutId: string): Promise<CartOutcome>;
  free(ids: readonly string[]): Promise<CartOutcome>;
  /** Whether the user hasn't cancelled it since. */
  isWanted(checkoutId: string): Promise<boolean>;
  /** Whether the Bot has the request, or will get it. */
  ask(): Promise<boolean>;
}

/** Holds the lines of the cart while the Bot buys them, and frees them when it never gets to hear of it. */
export async function startCheckout({
  hold,
  free,
  isWanted,
  ask,
}: CheckoutSteps): Promise<'asked' | 'changed' | 'cancelled' | 'failed'> {
  const checkoutId = crypto.randomUUID();
  const held = await hold(checkoutId);
  if (held.kind === 'skipped') return 'changed';
  let end: 'cancelled' | 'failed' = 'failed';
  if (held.kind === 'landed') {
    // The lines show as held before the answer has come. A user who cancels then has already told the Bot.
    if (!(await isWanted(checkoutId))) end = 'cancelled';
    else if (await ask()) return (await isWanted(checkoutId)) ? 'asked' : 'cancelled';
  }
  // Also after a failure: perhaps only the answer was lost.
  await free([checkoutId]);
  return end;
}
