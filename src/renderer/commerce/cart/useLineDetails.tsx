import { type ReactNode, useMemo } from 'react';
import { readStoredShoppingCard } from '../../../card-formats/shopping/shopping.ts';
import type { CartItem } from '../../../contracts/host/cartItem.ts';
import type { CardAsk } from '../../chat/cards/actions/askAgent.ts';
import { picksOf, type ShoppingPick } from '../../chat/cards/shopping/picks.ts';
import { useCardStage } from '../../chat/stage/useCardStage.tsx';
import { cartItemKeyOf } from '../../client/cart/offerMatch.ts';
import { useClient } from '../../client/useClient.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { text as shoppingText } from '../shopping/messages.ts';
import { ProductStage } from '../shopping/ProductStage.tsx';

/** The product as it was put into the cart. */
function pickOf(item: CartItem): ShoppingPick | undefined {
  if (!item.productJson) return undefined;
  try {
    const products: unknown[] = [JSON.parse(item.productJson)];
    const card = readStoredShoppingCard({ kind: 'shopping', v: 2, sentAtMs: 0, products });
    return card && picksOf(card, `cart:${cartItemKeyOf(item)}/`)[0];
  } catch {
    return undefined;
  }
}

interface LineDetails {
  productId: string;
  open(invoker: HTMLElement): void;
  /** The line has to draw it. */
  stage: ReactNode;
}

/** Null for a line whose product can't be shown again. */
export function useLineDetails(agentId: string, item: CartItem, ask: CardAsk | null): LineDetails | null {
  const say = useTranslate();
  const { reports } = useClient();
  const stage = useCardStage<null>();
  const pick = useMemo(() => pickOf(item), [item]);
  if (!pick) return null;
  return {
    productId: pick.product.id,
    open(invoker) {
      reports.reportShoppingCardAction({ action: 'details_opened', surface: 'cart', agentId });
      stage.open(null, invoker);
    },
    stage: stage.portal((_, close) => (
      <ProductStage
        {...{ agentId, ask }}
        title={item.title}
        picks={[pick]}
        first={{ pick, selection: Object.fromEntries(item.options.map(({ name, value }) => [name, value])) }}
        at={null}
        backLabel={say(shoppingText.backToCart)}
        onClose={close}
      />
    )),
  };
}
