import { useState } from 'react';
import type { CartLine } from '../../../contracts/host/cartItem.ts';
import type { MessageId } from '../../../foundation/messages/defineMessages.ts';
import type { useAgentCart } from '../../chat/cards/cart/useAgentCart.ts';
import { bidiIsolated } from '../../chat/cards/travel/resultTexts.ts';
import { useRosterBot } from '../../chat/entry-views/pieces/useRosterBot.ts';
import { useViewedSessionId } from '../../client/selection/useViewedSessionId.ts';
import { useAction } from '../../client/actions/useAction.ts';
import { useLastingCell } from '../../client/actions/useLastingCell.ts';
import { cartCountOf, isBeingBought } from '../../client/cart/cartLines.ts';
import { useToastOnceClosed } from '../../client/notices/useToastOnceClosed.ts';
import { useClient } from '../../client/useClient.tsx';
import { KitSelect } from '../../platform/app-kit/fields/KitSelect.tsx';
import { KitText } from '../../platform/app-kit/text/KitText.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { useStore } from '../../platform/stores/useStoreSelector.ts';
import { useIsMounted } from '../../platform/behaviours/useIsMounted.ts';
import { Button } from '../../platform/ui-kit/buttons/Button.tsx';
import './cartStage.css';
import { CartTotal } from './CartTotal.tsx';
import { type CheckoutOptions, cartCheckoutPromptOf, storesOf } from './checkoutPrompt.ts';
import { text } from './messages.ts';
import { startCheckout } from './startCheckout.ts';
import { useCancelCheckout } from './useCancelCheckout.ts';
import { useCartAsk } from './useCartAsk.ts';
import { useCheckoutChoices } from './useCheckoutChoices.ts';

/** What can be checked out now. */
const isFree = (line: CartLine) => !line.isSoldOut && !isBeingBought(line);

const ASK_ME = '';

const PROBLEMS = {
  changed: text.checkoutTaken,
  failed: text.checkoutFailed,
};

interface CheckoutFooterProps {
  agentId: string;
  cart: ReturnType<typeof useAgentCart>;
  lines: readonly CartLine[];
  /** True from the press until the Bot has been asked, which takes seconds if the service is slow. */
  onStarting(isStarting: boolean): void;
  onAsked(): void;
}

export function CheckoutFooter({ agentId, cart, lines, onStarting, onAsked }: CheckoutFooterProps) {
  const say = useTranslate();
  const chosenId = useLastingCell<string | undefined>(`cart-payment:${agentId}`, undefined);
  const { payments, payment, addresses, isLoading } = useCheckoutChoices(useStore(chosenId));
  const name = useRosterBot(agentId)?.name ?? '';
  const free = lines.filter(isFree);
  const held = lines.filter(isBeingBought);

  const { delivery } = cart;
  const address = addresses.find(({ id }) => delivery.kind === 'saved' && id === delivery.addressId);

  const [problem, setProblem] = useState<MessageId | null>(null);
  const isMounted = useIsMounted();
  const toastOnceClosed = useToastOnceClosed();
  const noteProblem = (next: MessageId | null) => {
    setProblem(next);
    if (next) toastOnceClosed(say(next));
  };
  const { isCheckoutWanted } = useClient().cart;
  const ask = useCartAsk(agentId);
  const sessionId = useViewedSessionId(agentId);
  const checkout = useAction(async (options: CheckoutOptions) => {
    noteProblem(null);
    const shownText = say(text.askCheckout, { count: cartCountOf(free) });
    onStarting(true);
    const outcome = await startCheckout({
      hold: (id) => cart.startCheckout(free, { id, sessionId }),
      free: cart.cancelCheckout,
      isWanted: (id) => isCheckoutWanted(agentId, { id, sessionId }),
      ask: () =>
        ask('cart-checkout', {
          prompt: cartCheckoutPromptOf(free, options),
          shownText,
          sessionId,
        }),
    }).finally(() => onStarting(false));
    if (outcome === 'asked') {
      // The next purchase begins with the defaults again: this one may have been a gift to somebody else's address.
      chosenId.set(undefined);
      cart.pickDelivery({ kind: 'ask' });
    }
    if (outcome === 'changed' || outcome === 'failed') noteProblem(PROBLEMS[outcome]);
    // A user who has gone elsewhere meanwhile stays there.
    else if (outcome === 'asked' && isMounted()) onAsked();
  });
  const cancelling = useCancelCheckout({ agentId, cart, held, onProblem: noteProblem });

  return (
    <footer className="tamb-cart__footer">
      {free.length > 0 && <CartTotal lines={free} />}
      <div className="tamb-cart__checkout">
        {free.length > 0 && addresses.length > 0 && (
          <Choice
            label={say(text.deliverTo)}
            options={addresses.map(({ id, label }) => ({ value: id, label }))}
            value={address?.id}
            disabled={checkout.isPending}
            onChoose={(id) =>
              cart.pickDelivery(id === ASK_ME ? { kind: 'ask' } : { kind: 'saved', addressId: id })
            }
          />
        )}
        {free.length > 0 && payments.length > 0 && (
          <Choice
            label={say(text.payWith)}
            options={payments.map(({ id, label }) => ({ value: id, label }))}
            value={payment?.id}
            disabled={checkout.isPending}
            onChoose={chosenId.set}
          />
        )}
        <span className="tamb-cart__buttons">
          {held.length > 0 && (
            <Button size="lg" isPending={cancelling.isPending} onClick={() => cancelling.dispatch()}>
              {say(text.cancelCheckout)}
            </Button>
          )}
          {free.length > 0 && (
            <Button
              variant="primary"
              size="lg"
              isPending={checkout.isPending}
              // Else the Bot wouldn't hear of the card that is about to show.
              disabled={isLoading}
              onClick={() =>
                checkout.dispatch({
                  payment: payment?.payment,
                  address: address?.label,
                })
              }
            >
              {say(text.checkOut)}
            </Button>
          )}
        </span>
      </div>
      {problem ? (
        <KitText as="p" role="alert" level="label" color="red">
          {say(problem)}
        </KitText>
      ) : (
        free.length > 0 && (
          <KitText as="p" level="label" color="tertiary">
            {say(text.note, { name: bidiIsolated(name), stores: storesOf(free).length })}
          </KitText>
        )
      )}
    </footer>
  );
}

interface ChoiceProps {
  label: string;
  options: readonly { value: string; label: string }[];
  value: string | undefined;
  disabled: boolean;
  onChoose(value: string): void;
}

function Choice({ label, options, value = ASK_ME, disabled, onChoose }: ChoiceProps) {
  const say = useTranslate();
  return (
    <span className="tamb-cart__choice">
      <KitText color="secondary" aria-hidden>
        {label}
      </KitText>
      <KitSelect
        ariaLabel={label}
        options={[{ value: ASK_ME, label: say(text.askMe) }, ...options]}
        value={value}
        disabled={disabled}
        onValueChange={(next) => onChoose(next ?? ASK_ME)}
      />
    </span>
  );
}
