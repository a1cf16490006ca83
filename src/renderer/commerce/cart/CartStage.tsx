import { type ReactNode, useRef, useState } from 'react';
import { useAskAgentFor, useAsCardAsk } from '../../chat/cards/actions/useAskAgent.ts';
import { StoreName } from '../../chat/cards/products/ProductParts.tsx';
import { useAgentCart } from '../../chat/cards/cart/useAgentCart.ts';
import type { CartStageProps } from '../../chat/featureViews.ts';
import { CardStage } from '../../chat/stage/CardStage.tsx';
import { cartItemKeyOf } from '../../client/cart/offerMatch.ts';
import { useShowToast } from '../../client/notices/Toasts.tsx';
import { KitText } from '../../platform/app-kit/text/KitText.tsx';
import { useReadingFocus } from '../../platform/behaviours/useReadingFocus.ts';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { Button } from '../../platform/ui-kit/buttons/Button.tsx';
import { CartLineRow } from './CartLineRow.tsx';
import './cartStage.css';
import { CheckoutFooter } from './CheckoutFooter.tsx';
import { storesOf } from './checkoutPrompt.ts';
import { text } from './messages.ts';

/** The Bot's cart: what is in it, and the way to have the Bot buy it. */
export function CartStage({ agentId, onAsked, onClose }: CartStageProps) {
  const say = useTranslate();
  const showToast = useShowToast();
  const cart = useAgentCart(agentId);
  const ask = useAskAgentFor(agentId, true);
  const cardAsk = useAsCardAsk(ask);
  const { lines, read } = cart;
  /** The Bot buys what the cart showed at the press. */
  const [isStarting, setStarting] = useState(false);
  const hasFailed = read?.status === 'failed';
  const retry = <Button onClick={() => cart.reload()}>{say(text.tryAgain)}</Button>;
  const leave = () => {
    onClose();
    onAsked?.();
  };
  const setQuantity = (item: Parameters<typeof cart.setQuantity>[0], quantity: number) =>
    void cart.setQuantity(item, quantity).then(({ kind }) => {
      if (kind === 'failed') showToast({ kind: 'error', text: say(text.changeFailed) });
    });

  return (
    <CardStage title={say(text.cart)} arrow={{ label: say(text.back) }} size="page" onClose={onClose}>
      {lines && lines.length > 0 ? (
        <div className="tamb-cart">
          <Lines>
            {hasFailed && (
              <p className="tamb-cart__stale">
                <KitText color="secondary" role="status">
                  {say(text.unread)}
                </KitText>
                {retry}
              </p>
            )}
            {storesOf(lines).map((group) => (
              <section key={group[0]!.item.store.siteUrl + group[0]!.item.store.name}>
                <KitText as="h3" color="secondary" weight="medium">
                  <StoreName store={group[0]!.item.store} />
                </KitText>
                <ul>
                  {group.map((line) => (
                    <CartLineRow
                      key={cartItemKeyOf(line.item)}
                      {...{ agentId, line }}
                      isHeld={isStarting || line.checkout?.isLocked === true}
                      ask={
                        cardAsk &&
                        ((...request) => {
                          cardAsk(...request);
                          leave();
                        })
                      }
                      onSetQuantity={(quantity) => setQuantity(line.item, quantity)}
                    />
                  ))}
                </ul>
              </section>
            ))}
          </Lines>
          <CheckoutFooter {...{ agentId, cart, lines }} onStarting={setStarting} onAsked={leave} />
        </div>
      ) : (
        <div className="tamb-cart__notice">
          <KitText color="secondary" role="status">
            {say(hasFailed ? text.unread : lines ? text.empty : text.loading)}
          </KitText>
          {hasFailed && retry}
        </div>
      )}
    </CardStage>
  );
}

function Lines({ children }: { children: ReactNode }) {
  const lines = useRef<HTMLDivElement>(null);
  useReadingFocus(lines);
  return (
    <div ref={lines} className="tamb-cart__lines" tabIndex={-1}>
      {children}
    </div>
  );
}
