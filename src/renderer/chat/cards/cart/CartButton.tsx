import { cartCountOf } from '../../../client/cart/cartLines.ts';
import { KitUnreadBadge } from '../../../platform/app-kit/status/status.tsx';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { IconButton } from '../../../platform/ui-kit/buttons/IconButton.tsx';
import { Tooltip } from '../../../platform/ui-kit/floating/Tooltip.tsx';
import { useFeatureViews } from '../../featureViews.ts';
import { useCardStage } from '../../stage/useCardStage.tsx';
import './cart.css';
import { text } from './messages.ts';
import { useAgentCart } from './useAgentCart.ts';

interface CartButtonProps {
  agentId: string;
  /** The user has asked the Bot for something from the cart. */
  onAsked?: () => void;
}

/** Opens the Bot's cart. An empty cart keeps the button's place too, since the first picture flies to it. */
export function CartButton({ agentId, onAsked }: CartButtonProps) {
  const say = useTranslate();
  const { isAvailable, lines } = useAgentCart(agentId);
  const { CartStage } = useFeatureViews();
  const stage = useCardStage<null>();
  if (!isAvailable) return null;
  const count = lines ? cartCountOf(lines) : 0;
  const label = say(text.openCart, { count });
  return (
    <span className="tamb-cart-entry" data-cart-target={agentId}>
      {count > 0 && (
        <Tooltip content={label}>
          <IconButton
            icon="shopping-basket"
            rounded
            size="lg"
            aria-label={label}
            aria-haspopup="dialog"
            onClick={({ currentTarget }) => stage.open(null, currentTarget)}
          />
        </Tooltip>
      )}
      {count > 0 && <KitUnreadBadge count={count} size="sm" aria-hidden />}
      {stage.portal((_, close) => (
        <CartStage agentId={agentId} onAsked={onAsked} onClose={close} />
      ))}
    </span>
  );
}
