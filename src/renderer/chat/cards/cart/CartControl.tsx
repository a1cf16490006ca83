import { useMemo } from 'react';
import { addRefusalOf, cartLineOf } from '../../../client/cart/cartLines.ts';
import { Button, type ButtonProps } from '../../../platform/ui-kit/buttons/Button.tsx';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { Tooltip } from '../../../platform/ui-kit/floating/Tooltip.tsx';
import type { Purchase } from '../shopping/purchase.ts';
import { cartItemOf } from './cartItem.ts';
import { text } from './messages.ts';
import { useCardCart } from './useCardCart.ts';

export function CartControl({ purchase, size }: { purchase: Purchase } & Pick<ButtonProps, 'size'>) {
  const say = useTranslate();
  const cart = useCardCart();
  const item = useMemo(() => cartItemOf(purchase), [purchase]);
  if (!cart || !item) return null;
  const lines = cart.lines ?? [];
  const quantity = cartLineOf(lines, item)?.quantity ?? 0;
  const refusal = addRefusalOf(lines, item);
  const held = quantity > 0 ? say(text.inCart, { quantity }) : undefined;
  return (
    <Tooltip content={held} disabled={!held}>
      <Button
        size={size}
        leadingIcon={held ? 'check' : 'shopping-basket'}
        aria-description={held}
        // A full cart leaves it pressable, so that the user learns why nothing goes in.
        disabled={cart.isLoading || refusal === 'unchanged'}
        onClick={({ currentTarget }) => cart.add(item, refusal ? undefined : currentTarget)}
      >
        {say(text.addToCart)}
      </Button>
    </Tooltip>
  );
}
