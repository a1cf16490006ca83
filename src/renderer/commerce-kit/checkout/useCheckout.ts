import { useState, useSyncExternalStore } from 'react';
import { listenToReturns } from '../../../foundation/page/documentActivity.ts';
import type { CommerceClient } from '../client/commerceClient.ts';
import { useCommerce } from '../CommerceProvider.tsx';
import type { SetupHandlerRegistry } from '../payment-methods/setupHandler.ts';
import type { AttemptKeeper } from './attempt.ts';
import type { CheckoutState } from './checkoutState.ts';
import { openCheckout, type PlanPurchase } from './openCheckout.ts';

const HANDLER_WAIT_MS = 10_000;

export interface OpenCheckout {
  checkout: ReturnType<typeof openCheckout>;
  state: CheckoutState;
}

interface Surroundings {
  setupHandlers: SetupHandlerRegistry;
  keeper: AttemptKeeper;
}

type ViewedPurchase = Omit<PlanPurchase, 'handleAction' | 'resume'>;

/** A checkout for as long as its view is there, and longer while a payment is pending. */
export function useCheckout(purchase: ViewedPurchase, around: Surroundings): OpenCheckout | undefined {
  const { client } = useCommerce();
  const [view] = useState(() => createCheckoutView(client, purchase, around));
  return useSyncExternalStore(view.subscribe, view.getSnapshot);
}

function createCheckoutView(
  client: CommerceClient,
  purchase: ViewedPurchase,
  { setupHandlers, keeper }: Surroundings,
) {
  const resume = keeper.read();
  let open: OpenCheckout | undefined;
  return {
    getSnapshot: () => open,
    subscribe(onChange: () => void) {
      const checkout = openCheckout(client, {
        ...purchase,
        resume,
        async handleAction(action) {
          const handler = await setupHandlers.whenRegistered(HANDLER_WAIT_MS);
          if (!handler) return 'unhandled';
          await handler.handleAction(action);
          return 'done';
        },
      });
      const keep = () => keeper.keep(checkout.getSnapshot().redirectResume);
      checkout.subscribe(keep, { retainOnDetach: true });
      const show = () => {
        open = { checkout, state: checkout.getSnapshot() };
        onChange();
      };
      checkout.subscribe(show);
      checkout.send({ type: 'start' });
      // Whoever comes back to the window may have confirmed elsewhere.
      const stopListening = listenToReturns(() => checkout.send({ type: 'check' }));
      return () => {
        stopListening();
        // Else the next view would go on with a payment that was given up.
        checkout.send({ type: 'cancel' });
        checkout.dispose();
      };
    },
  };
}
