import { useMemo } from 'react';
import { addRefusalOf, cartLineOf } from '../../../client/cart/cartLines.ts';
import { Button, type ButtonProps } from '../../../platform/ui-kit/buttons/Button.tsx';
import { IconButton } from '../../../platform/ui-kit/buttons/IconButton.tsx';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { Tooltip } from '../../../platform/ui-kit/floating/Tooltip.tsx';
import type { Purchase } from '../shopping/purchase.ts';
import { cartItemOf } from './cartItem.ts';
import { text } from './messages.ts';
import { useCardCart } from './useCardCart.ts';

interface CartLook extends Pick<ButtonProps, 'size'> {
  look?: 'icon' | 'label';
}

interface CartControlProps extends CartLook {
  /** Null when the choice has no known price. */
  purchase: Purchase | null;
}

export function CartControl({ purchase, ...look }: CartControlProps) {
  const cart = useCardCart();
  const item = useMemo(() => purchase && cartItemOf(purchase), [purchase]);
  if (!cart) return null;
  const lines = cart.lines ?? [];
  const refusal = item && addRefusalOf(lines, item);
  return (
    <CartButtonFace
      {...look}
      quantity={(item && cartLineOf(lines, item)?.quantity) ?? 0}
      // The button can still be pressed when the cart is full, so that the user learns why nothing goes in.
      disabled={!item || cart.isLoading || refusal === 'unchanged'}
      onAdd={(anchor) => item && cart.add(item, refusal ? undefined : anchor)}
    />
  );
}

interface CartButtonFaceProps extends CartLook {
  /** How many the cart has already. */
  quantity: number;
  disabled: boolean;
  onAdd(anchor: HTMLElement): void;
}

export function CartButtonFace({ look = 'icon', size, quantity, disabled, onAdd }: CartButtonFaceProps) {
  const say = useTranslate();
  const held = quantity > 0 ? say(text.inCart, { quantity }) : undefined;
  const press = {
    size,
    disabled,
    onClick: (event: { currentTarget: HTMLElement }) => onAdd(event.currentTarget),
  };
  if (look === 'icon') {
    const label = held ?? say(text.addToCart);
    return (
      <Tooltip content={label}>
        <IconButton
          {...press}
          icon="shopping-basket"
          variant="secondary"
          rounded
          isSelected={quantity > 0}
          badge={quantity > 0 && quantity}
          aria-label={label}
        />
      </Tooltip>
    );
  }
  return (
    <Tooltip content={held} disabled={!held}>
      <Button {...press} leadingIcon={held ? 'check' : 'shopping-basket'} aria-description={held}>
        {say(text.addToCart)}
      </Button>
    </Tooltip>
  );
}
