import { useMemo } from 'react';
import type { ShoppingCard } from '../../../card-formats/shopping/shopping.ts';
import { useTravelCardActions } from '../../chat/cards/actions/useTravelCardActions.ts';
import { CartButton } from '../../chat/cards/cart/CartButton.tsx';
import { picksOf } from '../../chat/cards/shopping/picks.ts';
import type { StageProps } from '../../chat/featureViews.ts';
import { useSteadyAgent } from '../../chat/transcript/useSteadyAgent.ts';
import { isServerHosted } from '../../client/roster/agentRow.ts';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { text } from './messages.ts';
import { ProductStage } from './ProductStage.tsx';

/** The products of a card in the conversation. */
export function ShoppingStage({ card, at, shownId, onClose }: StageProps<ShoppingCard>) {
  const say = useTranslate();
  const { ask } = useTravelCardActions(at.entryId);
  // Only the backend makes looks, and it doesn't know the conversations of the box.
  const isOnServer = isServerHosted(useSteadyAgent(at.agentId));
  const picks = useMemo(() => picksOf(card), [card]);
  const first = picks.find(({ product }) => product.id === shownId);
  const [only] = picks.length === 1 ? picks : [];
  return (
    <ProductStage
      agentId={at.agentId}
      title={only?.source.title ?? say(text.productCount, { count: picks.length })}
      subtitle={only ? undefined : card.compare?.verdict}
      picks={picks}
      first={first ? { pick: first, selection: first.variant.options } : null}
      at={at}
      canTryOn={ask !== null && isOnServer}
      hasCart={ask !== null}
      cartButton={<CartButton agentId={at.agentId} onAsked={onClose} />}
      ask={
        ask &&
        ((...request) => {
          ask(...request);
          onClose();
        })
      }
      onClose={onClose}
    />
  );
}
