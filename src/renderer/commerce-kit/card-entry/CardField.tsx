import { type ReactNode, type Ref, useCallback, useEffect, useState } from 'react';
import { CommerceBusinessError } from '../businessError.ts';
import { Button } from '../design/Button.tsx';
import { Callout, CalloutAction } from '../design/controls/Callout.tsx';
import { Text } from '../design/Text.tsx';
import type { SetupHandler } from '../payment-methods/setupHandler.ts';
import { isRunning, usePaymentMethodsState } from '../payment-methods/state.ts';
import { useTranslation } from '../texts/translation.tsx';
import { useStripeLocale, useStripeScopeAppearance } from './appearance.ts';
import {
  Elements,
  loadStripe,
  PaymentElement,
  type ProviderError,
  providerAddressOf,
  type Stripe,
  useElements,
  useStripe,
} from './cardProvider.tsx';
import { text } from './messages.ts';

/** The card provider's field. What is entered there reaches the provider alone. */
export function StripeAddCardSlot() {
  const { canAdd } = usePaymentMethodsState();
  const { t } = useTranslation();
  const [attempt, setAttempt] = useState({ count: 0, hasFailed: false });
  const noteFailure = useCallback(() => setAttempt(({ count }) => ({ count, hasFailed: true })), []);
  if (!canAdd) return null;
  if (!attempt.hasFailed) return <StripeSetupPayment key={attempt.count} onLoadFailed={noteFailure} />;
  return (
    <Callout tone="danger" variant="tint" role="alert">
      <span>{t(text.loadFailed)}</span>
      <CalloutAction>
        <Button size="sm" onClick={() => setAttempt({ count: attempt.count + 1, hasFailed: false })}>
          {t(text.tryAgain)}
        </Button>
      </CalloutAction>
    </Callout>
  );
}

function StripeSetupPayment({ onLoadFailed }: { onLoadFailed(): void }) {
  const { publishableKey } = usePaymentMethodsState();
  const { appearance, attachContainer } = useStripeScopeAppearance();
  if (!publishableKey) return null;
  return (
    <LoadedStripeElements key={publishableKey} {...{ publishableKey, appearance, onLoadFailed }}>
      <StripeSetupCollection containerRef={attachContainer} />
    </LoadedStripeElements>
  );
}

interface LoadedStripeElementsProps {
  publishableKey: string;
  appearance: ReturnType<typeof useStripeScopeAppearance>['appearance'];
  onLoadFailed(): void;
  children: ReactNode;
}

function LoadedStripeElements(props: LoadedStripeElementsProps) {
  const { publishableKey, appearance, onLoadFailed, children } = props;
  const locale = useStripeLocale();
  const [stripe, setStripe] = useState<Stripe | null>(null);
  useEffect(() => {
    loadStripe(publishableKey).then(setStripe, onLoadFailed);
  }, [publishableKey, onLoadFailed]);
  return (
    <Elements
      stripe={stripe}
      options={{
        mode: 'setup',
        paymentMethodCreation: 'manual',
        paymentMethodTypes: ['card'],
        loader: 'never',
        ...{ appearance, locale },
      }}
    >
      {children}
    </Elements>
  );
}

function StripeSetupCollection({ containerRef }: { containerRef: Ref<HTMLDivElement> }) {
  const { add, actions } = usePaymentMethodsState();
  const { setCollectorReady } = actions;
  const [problem, setProblem] = useState<string | null>(null);
  useStripeAsSetupHandler(setProblem);
  const noteReady = useCallback(() => setCollectorReady(true), [setCollectorReady]);
  useEffect(() => () => setCollectorReady(false), [setCollectorReady]);
  return (
    <div ref={containerRef} className="zell-credits-field">
      <PaymentElement onReady={noteReady} disabled={isRunning(add)} />
      {problem && (
        <Text as="p" size="subtext2" color="destructive" role="alert">
          {problem}
        </Text>
      )}
    </div>
  );
}

/** Lets the form around the field turn the card into a payment method. */
function useStripeAsSetupHandler(showProblem: (problem: string | null) => void): void {
  const { setupHandlers } = usePaymentMethodsState();
  const stripe = useStripe();
  const elements = useElements();
  const { t } = useTranslation();
  useEffect(() => {
    if (!stripe || !elements) return;
    const refuse = ({ type, message }: ProviderError) => {
      if (type !== 'validation_error') showProblem(message ?? t(text.somethingWrong));
      return 'invalid' as const;
    };
    const handler: SetupHandler = {
      check: elements.submit,
      async resolvePaymentMethod({ billingAddress }) {
        showProblem(null);
        const { error } = await elements.submit();
        if (error) return refuse(error);
        const address = providerAddressOf(billingAddress);
        const answer = await stripe.createPaymentMethod({
          elements,
          params: { billing_details: { address } },
        });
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
  }, [stripe, elements, setupHandlers, showProblem, t]);
}
