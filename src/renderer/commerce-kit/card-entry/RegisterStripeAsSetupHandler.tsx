import { useEffect } from 'react';
import { CommerceBusinessError } from '../businessError.ts';
import type { SetupHandler } from '../payment-methods/setupHandler.ts';
import { usePaymentMethodsState } from '../payment-methods/state.ts';
import { useTranslation } from '../texts/translation.tsx';
import { type ProviderError, providerAddressOf, useElements, useStripe } from './cardProvider.tsx';
import { text } from './messages.ts';

/** Lets the form around the field turn the card into a payment method. */
export function RegisterStripeAsSetupHandler({
  collectsBillingAddress,
  onTokenizeError,
}: {
  collectsBillingAddress: boolean;
  /** What to show under the field; null when there is nothing left to show. */
  onTokenizeError(problem: string | null): void;
}): null {
  const { setupHandlers } = usePaymentMethodsState();
  const stripe = useStripe();
  const elements = useElements();
  const { t } = useTranslation();
  useEffect(() => {
    if (!stripe) return;
    const refuse = ({ type, message }: ProviderError) => {
      if (type !== 'validation_error') onTokenizeError(message ?? t(text.somethingWrong));
      return 'invalid' as const;
    };
    const handler: SetupHandler = {
      check: async () => elements?.submit(),
      async resolvePaymentMethod({ billingAddress }) {
        onTokenizeError(null);
        if (!elements || (collectsBillingAddress && !billingAddress)) return 'invalid';
        const { error } = await elements.submit();
        if (error) return refuse(error);
        const params = billingAddress
          ? { billing_details: { address: providerAddressOf(billingAddress) } }
          : {};
        const answer = await stripe.createPaymentMethod({ elements, params });
        return 'error' in answer ? refuse(answer.error) : { paymentMethodId: answer.paymentMethod.id };
      },
      async handleAction(action) {
        if (action.kind !== 'stripe-setup-action')
          throw new Error(`Stripe setup handler cannot handle a '${action.kind}' action`);
        const { error } = await stripe.handleNextAction({ clientSecret: action.clientSecret });
        if (error)
          throw new CommerceBusinessError(
            'SETUP_ACTION_FAILED',
            error.message ?? 'Stripe setup action failed',
            { retriable: true },
          );
      },
    };
    return setupHandlers.register(handler);
  }, [stripe, elements, setupHandlers, collectsBillingAddress, onTokenizeError, t]);
  return null;
}
