import type { CartOutcome } from '../../client/cart/cart.ts';

export interface CheckoutSteps {
  hold(checkoutId: string): Promise<CartOutcome>;
  free(ids: readonly string[]): Promise<CartOutcome>;
  /** Whether the Bot has the request, or will get it. */
  ask(): Promise<boolean>;
}

/** Holds the lines of the cart while the Bot buys them, and frees them when it never gets to hear of it. */
export async function startCheckout({
  hold,
  free,
  ask,
}: CheckoutSteps): Promise<'asked' | 'changed' | 'failed'> {
  const checkoutId = crypto.randomUUID();
  const held = await hold(checkoutId);
  if (held.kind === 'skipped') return 'changed';
  if (held.kind === 'landed' && (await ask())) return 'asked';
  // Also after a failure: perhaps only the answer was lost.
  await free([checkoutId]);
  return 'failed';
}
