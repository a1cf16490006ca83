import type { CartItem } from '../../../contracts/host/cartItem.ts';
import type { CartOutcome } from '../../client/cart/cart.ts';

export interface CheckoutSteps {
  startCheckout(items: readonly CartItem[], checkoutId: string): Promise<CartOutcome>;
  cancelCheckout(checkoutId: string): Promise<CartOutcome>;
  /** Whether the Bot has the request, or will get it. */
  ask(): Promise<boolean>;
}

/** Holds the lines of the cart while the Bot buys them, and frees them when it never gets to hear of it. */
export async function startCheckout(
  items: readonly CartItem[],
  { startCheckout: hold, cancelCheckout, ask }: CheckoutSteps,
): Promise<'asked' | 'changed' | 'failed'> {
  const checkoutId = crypto.randomUUID();
  const held = await hold(items, checkoutId);
  if (held.kind === 'skipped') return 'changed';
  if (held.kind === 'landed' && (await ask())) return 'asked';
  // Also after a failure: perhaps only the answer was lost.
  await cancelCheckout(checkoutId);
  return 'failed';
}
