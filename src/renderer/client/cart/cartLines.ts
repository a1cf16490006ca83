import { CART_QUANTITY_MAX, type CartItem, type CartLine } from '../../../contracts/host/cartItem.ts';
import { type ReadState, shownValue } from '../../../foundation/resources/readState.ts';
import { cartLineIndexOf } from './offerMatch.ts';

export type CartLines = readonly CartLine[];

export const CART_LINES_MAX = 50;

/** Undefined while the cart is unknown. */
export const shownLinesOf = (state: ReadState<CartLines>): CartLines | undefined =>
  state.status === 'empty' ? [] : shownValue(state);

export const cartLineOf = (lines: CartLines, item: CartItem): CartLine | undefined =>
  lines[cartLineIndexOf(lines, item)];

/** Whether the same would be bought at the same price. */
export const isSameLine = (a: CartLine, b: CartLine): boolean =>
  a.quantity === b.quantity &&
  a.item.priceAmountCents === b.item.priceAmountCents &&
  a.item.priceCurrency === b.item.priceCurrency;

/** A line in a checkout may still be open to changes. It mustn't be bought a second time all the same. */
export const isBeingBought = ({ checkout }: CartLine): boolean =>
  checkout !== undefined &&
  (checkout.isLocked || ['pending', 'awaiting_payment', 'paying'].includes(checkout.status));

export const cartCountOf = (lines: CartLines): number => lines.reduce((sum, line) => sum + line.quantity, 0);

/** Why one more of the item can't go in. A line that is being paid for stays as it is. */
export function addRefusalOf(lines: CartLines, item: CartItem): 'unchanged' | 'full' | null {
  const line = cartLineOf(lines, item);
  if (!line) return lines.length >= CART_LINES_MAX ? 'full' : null;
  return line.quantity >= CART_QUANTITY_MAX || line.checkout?.isLocked ? 'unchanged' : null;
}

export function withQuantity(lines: CartLines, item: CartItem, quantity: number, nowMs: number): CartLines {
  const held = cartLineOf(lines, item);
  const changed = held
    ? lines.map((line) => (line === held ? { ...line, quantity } : line))
    : [...lines, { item, quantity, addedAtMs: nowMs }];
  return changed.filter((line) => line.quantity > 0);
}
