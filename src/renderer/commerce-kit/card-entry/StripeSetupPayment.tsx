import { type ReactNode, type Ref, useCallback, useEffect, useEffectEvent, useState } from 'react';
import { Text } from '../design/Text.tsx';
import { isAdding, isRunning, usePaymentMethodsState } from '../payment-methods/state.ts';
import { type StripeAppearance, useStripeLocale, useStripeScopeAppearance } from './appearance.ts';
import { Elements, loadStripe, PaymentElement, type Stripe } from './cardProvider.tsx';
import { RegisterStripeAsSetupHandler } from './RegisterStripeAsSetupHandler.tsx';

export interface StripeSetupPaymentProps {
  className?: string;
  /** Whether the page around the field asks for the address. */
  collectsBillingAddress?: boolean;
  currency?: string;
  onLoadFailed(): void;
}

/** The card provider's field. What is entered there reaches the provider alone. */
export function StripeSetupPayment({ currency, ...collection }: StripeSetupPaymentProps) {
  const { publishableKey } = usePaymentMethodsState();
  const { appearance, attachContainer } = useStripeScopeAppearance();
  const { onLoadFailed } = collection;
  if (!publishableKey) return null;
  return (
    <LoadedStripeElements key={publishableKey} {...{ publishableKey, currency, appearance, onLoadFailed }}>
      <StripeSetupCollection {...collection} containerRef={attachContainer} />
    </LoadedStripeElements>
  );
}

function LoadedStripeElements(props: {
  publishableKey: string;
  currency: string | undefined;
  appearance: StripeAppearance;
  onLoadFailed(): void;
  children: ReactNode;
}) {
  const { publishableKey, currency, appearance, children } = props;
  const locale = useStripeLocale();
  const [stripe, setStripe] = useState<Stripe | null>(null);
  const noteFailure = useEffectEvent(props.onLoadFailed);
  useEffect(() => {
    loadStripe(publishableKey).then(setStripe, () => noteFailure());
  }, [publishableKey]);
  return (
    <Elements
      stripe={stripe}
      options={{
        mode: 'setup',
        paymentMethodCreation: 'manual',
        paymentMethodTypes: ['card'],
        loader: 'never',
        appearance,
        locale,
        ...(currency && { currency: currency.toLowerCase() }),
      }}
    >
      {children}
    </Elements>
  );
}

function StripeSetupCollection(
  props: Omit<StripeSetupPaymentProps, 'currency'> & { containerRef: Ref<HTMLDivElement> },
) {
  const { className, collectsBillingAddress = false, containerRef, onLoadFailed } = props;
  const { add, actions } = usePaymentMethodsState();
  const { setCollectorReady, noteOtherCard } = actions;
  const [problem, setProblem] = useState<string | null>(null);
  const isShown = isAdding(add);
  const noteReady = useCallback(() => setCollectorReady(true), [setCollectorReady]);
  useEffect(() => {
    if (!isShown) return;
    return () => {
      setCollectorReady(false);
      setProblem(null);
    };
  }, [isShown, setCollectorReady]);
  return (
    <div ref={containerRef} className={className ?? 'zell-credits-field'}>
      <RegisterStripeAsSetupHandler {...{ collectsBillingAddress }} onTokenizeError={setProblem} />
      {isShown && (
        <PaymentElement
          options={{
            wallets: { applePay: 'never', link: 'never' },
            ...(collectsBillingAddress && {
              fields: { billingDetails: { address: { country: 'never', postalCode: 'never' } } },
            }),
            readOnly: isRunning(add),
          }}
          onReady={noteReady}
          onChange={noteOtherCard}
          onLoadError={onLoadFailed}
        />
      )}
      {problem && (
        <Text as="p" size="subtext2" color="destructive" role="alert">
          {problem}
        </Text>
      )}
    </div>
  );
}
