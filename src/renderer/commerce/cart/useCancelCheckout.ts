import { ORDER_CANCEL_ANSWER } from '../../../card-formats/orders/orderAnswer.ts';
import type { CartLine } from '../../../contracts/host/cartItem.ts';
import { realClock } from '../../../foundation/clock.ts';
import type { MessageId } from '../../../foundation/messages/defineMessages.ts';
import { createAskAgent, hasLanded } from '../../chat/cards/actions/askAgent.ts';
import type { useAgentCart } from '../../chat/cards/cart/useAgentCart.ts';
import { useAction } from '../../client/actions/useAction.ts';
import { sendPromptWithEffects } from '../../client/send/sendPrompt.ts';
import { useClient } from '../../client/useClient.tsx';
import { captureError } from '../../platform/errorReports.ts';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { cancelCheckout } from './cancelCheckout.ts';
import { CART_CALL_OFF_PROMPT } from './checkoutPrompt.ts';
import { text } from './messages.ts';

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

/** The user's wish to have the cart back, which a Bot is buying. */
export function useCancelCheckout({ agentId, cart, held, onProblem }: CancelDeps) {
  const say = useTranslate();
  const client = useClient();
  return useAction(async () => {
    onProblem(null);
    const problem = await cancelCheckout(held, {
      agentId,
      source: client.source,
      startedCheckouts: cart.startedCheckouts,
      tellBot(sessionId) {
        const ask = createAskAgent({
          agentId,
          sessionId,
          sendPrompt: (args) => sendPromptWithEffects(client, args),
          clock: realClock,
          keepsPlace: true,
        });
        return hasLanded('cart-cancel', ask(CART_CALL_OFF_PROMPT, say(text.askCancel)));
      },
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
