import { ORDER_CANCEL_ANSWER } from '../../../card-formats/orders/orderAnswer.ts';
import type { CartLine } from '../../../contracts/host/cartItem.ts';
import type { MessageId } from '../../../foundation/messages/defineMessages.ts';
import type { useAgentCart } from '../../chat/cards/cart/useAgentCart.ts';
import { useAction } from '../../client/actions/useAction.ts';
import { useClient } from '../../client/useClient.tsx';
import { captureError } from '../../platform/errorReports.ts';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { cancelCheckout } from './cancelCheckout.ts';
import { CANCEL_CHECKOUT_PROMPT } from './checkoutPrompt.ts';
import { text } from './messages.ts';
import { useCartAsk } from './useCartAsk.ts';

const PROBLEMS = {
  failed: text.cancelFailed,
  paid: text.paidAlready,
  elsewhere: text.begunElsewhere,
};

interface CancelDeps {
  agentId: string;
  cart: ReturnType<typeof useAgentCart>;
  held: readonly CartLine[];
  onProblem(problem: MessageId | null): void;
}

/** Lets the user take back the cart that a Bot is buying. */
export function useCancelCheckout({ agentId, cart, held, onProblem }: CancelDeps) {
  const say = useTranslate();
  const client = useClient();
  const ask = useCartAsk(agentId);
  return useAction(async () => {
    onProblem(null);
    const problem = await cancelCheckout(held, {
      agentId,
      source: client.source,
      startedCheckouts: cart.startedCheckouts,
      callOff: (started) => client.cart.callOffCheckouts(agentId, started),
      // Another window may still be asking for the checkout.
      tellBot: (sessionId) =>
        ask('cart-cancel', {
          prompt: CANCEL_CHECKOUT_PROMPT,
          shownText: say(text.askCancel),
          sessionId,
          keepsPlace: true,
          waitsForOtherWindows: true,
        }),
      free: cart.cancelCheckout,
      onOrderCancelled: (entryId) =>
        client.localAnswers.record(
          'widget',
          { agentId, entryId },
          { kind: 'answered', value: ORDER_CANCEL_ANSWER },
        ),
    }).catch((error: unknown) => {
      captureError(error, { area: 'cart-cancel' });
      return 'failed' as const;
    });
    onProblem(problem && PROBLEMS[problem]);
  });
}
