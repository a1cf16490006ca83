import type { CartItem } from '../../../../contracts/host/cartItem.ts';
import type { CartLines } from '../../../client/cart/cartLines.ts';
import { useShowToast } from '../../../client/notices/Toasts.tsx';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { useTranscriptInteractions } from '../../entry-views/pieces/TranscriptInteractions.tsx';
import { launchCartFlight } from './cartFlight.ts';
import { text } from './messages.ts';
import { useAgentCart } from './useAgentCart.ts';

export interface CardCart {
  /** Undefined while they are unknown. */
  lines: CartLines | undefined;
  isLoading: boolean;
  /** With an anchor, the picture beside it flies into the cart. */
  add(item: CartItem, anchor?: HTMLElement): void;
}

/** Null where a card offers no cart. */
export function useCardCart(): CardCart | null {
  const { agentId, isReadOnly } = useTranscriptInteractions();
  const cart = useAgentCart(isReadOnly ? null : agentId);
  const say = useTranslate();
  const showToast = useShowToast();
  if (!cart.isAvailable) return null;
  return {
    lines: cart.lines,
    isLoading: !cart.lines && cart.read?.status === 'loading',
    add(item, anchor) {
      void cart.add(item).then((outcome) => {
        if (outcome.kind === 'failed') showToast({ kind: 'error', text: say(text.addFailed) });
        else if (outcome.kind === 'skipped' && outcome.reason === 'full')
          showToast({ kind: 'error', text: say(text.full) });
      });
      if (anchor) launchCartFlight(agentId, anchor, item.imageUrl);
    },
  };
}
