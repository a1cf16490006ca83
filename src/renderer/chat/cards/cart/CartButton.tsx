import { cartCountOf } from '../../../client/cart/cartLines.ts';
import { KitText } from '../../../platform/app-kit/text/KitText.tsx';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import './cart.css';
import { text } from './messages.ts';
import { useAgentCart } from './useAgentCart.ts';

/** The cart's count in the chat's header. Its place is there for an empty cart too: the first picture flies to it. */
// LATER(commerce): it becomes the button that opens the cart stage.
export function CartButton({ agentId }: { agentId: string }) {
  const say = useTranslate();
  const { isAvailable, read, lines } = useAgentCart(agentId);
  if (!isAvailable) return null;
  const count = lines && read?.status !== 'failed' ? cartCountOf(lines) : 0;
  return (
    <span className="tamb-cart-entry" data-cart-target={agentId}>
      {count > 0 && (
        <KitText level="label" color="tertiary" numeric>
          {say(text.cartCount, { count })}
        </KitText>
      )}
    </span>
  );
}
