import { useState } from 'react';
import { testTokenOf } from '../../../foundation/model/payments/testCards.ts';
import { normalizeBillingAddress, useAddressForm } from '../address/addressForm.ts';
import { AddressFields } from '../address/AddressFields.tsx';
import { StripeAddCardSlot } from '../card-entry/StripeAddCardSlot.tsx';
import type { PaymentChoice } from '../client/checkoutPath.ts';
import { useCommerce } from '../CommerceProvider.tsx';
import { Button } from '../design/Button.tsx';
import { Callout } from '../design/controls/Callout.tsx';
import { formatMoneyAmount } from '../formatMoney.ts';
import { CARD_PROVIDER, usePaymentMethods } from '../payment-methods/hooks.ts';
import { PaymentMethodsProvider } from '../payment-methods/PaymentMethodsProvider.tsx';
import { usePaymentMethodsState } from '../payment-methods/state.ts';
import { useTranslation } from '../texts/translation.tsx';
import { formSubmitHandler } from '../top-up/formSubmit.ts';
import { LoadingPlaceholder } from '../top-up/WalletPending.tsx';
import type { Attempt, AttemptKeeper } from './attempt.ts';
import { BillingFields } from './BillingFields.tsx';
import { CheckoutProgress, TotalsList } from './CheckoutProgress.tsx';
import { text } from './messages.ts';
import type { PlanPurchase } from './openCheckout.ts';
import { NEW_CARD, PayWith, PhoneWallets, ZellMoneyAccount } from './PaymentFields.tsx';
import { type OpenCheckout, useCheckout } from './useCheckout.ts';
import { useMethodAddress } from './useMethodAddress.ts';

export const APP_STORE = 'APP_STORE';
const ZELL_MONEY = 'ZELL_MONEY';

export interface CheckoutPanelProps {
  purchase: Omit<PlanPurchase, 'handleAction' | 'resume'>;
  /** The country of a buyer who has entered no address. */
  country: string;
  keeper: AttemptKeeper;
  onClose(): void;
}

/** The payment method of an earlier payment that goes on here. A store's payment has none. */
const methodOf = (attempt: Attempt | undefined) =>
  attempt?.isNew ? NEW_CARD : attempt?.paymentMethodId || undefined;

/** Takes somebody from a plan to its payment. */
export function CheckoutPanel(props: CheckoutPanelProps) {
  const { platform, teamId } = props.purchase;
  const { status, paymentMethods } = usePaymentMethods({
    ...(platform === CARD_PROVIDER && { provider: CARD_PROVIDER }),
    teamId,
  });
  const [chosen, setChosen] = useState(() => methodOf(props.keeper.read()));
  // Reading the list again later changes nothing: a buyer who is entering a card pays with that card.
  if (chosen === undefined && status !== 'loading') setChosen(paymentMethods[0]?.paymentMethodId ?? NEW_CARD);
  if (chosen === undefined) return <LoadingPlaceholder />;
  return (
    <PaymentMethodsProvider teamId={teamId} addOpen={chosen === NEW_CARD}>
      <Opening {...props} methodId={chosen} onChoose={setChosen} />
    </PaymentMethodsProvider>
  );
}

interface TillProps extends CheckoutPanelProps {
  methodId: string;
  onChoose(methodId: string): void;
}

function Opening(props: TillProps) {
  const { setupHandlers } = usePaymentMethodsState();
  const open = useCheckout(
    { ...props.purchase, onMethodSaved: props.onChoose },
    { setupHandlers, keeper: props.keeper },
  );
  return open ? <Till {...props} {...open} /> : <LoadingPlaceholder />;
}

function Till({ checkout, state, purchase, country, methodId, onChoose, onClose }: TillProps & OpenCheckout) {
  const { platform, teamId } = purchase;
  const { status, cart, error, inAppPurchasePending, taxEstimate } = state;
  const { setupHandlers } = usePaymentMethodsState();
  const { locale } = useCommerce();
  const { t } = useTranslation();
  const [zellAccount, setZellAccount] = useState(() => testTokenOf('approves'));
  const [showsProblems, setShowsProblems] = useState(false);
  const [isChoosing, setIsChoosing] = useState(false);
  const address = useAddressForm({
    seed: state.billingAddress,
    defaultCountry: country,
    onChange: (typed) => checkout.send({ type: 'bill', billingAddress: normalizeBillingAddress(typed) }),
  });
  const isCard = platform === CARD_PROVIDER;
  const isNewCard = isCard && methodId === NEW_CARD;
  const methodAddress = useMethodAddress(
    { checkout, state },
    { paymentMethodId: isCard && !isNewCard ? methodId : undefined, teamId },
  );
  if (status === 'succeeded') return <Callout tone="success">{t(text.paid)}</Callout>;

  const isPaying =
    inAppPurchasePending || status === 'submitting' || status === 'requiresAction' || status === 'polling';
  /** The press settles what pays, even while the payment waits for the offer or the card's provider. */
  const isHeld = isPaying || isChoosing || state.submitQueued;
  const totals =
    state.quotedCharge ??
    (methodAddress && 'totals' in methodAddress ? methodAddress.totals : undefined) ??
    (taxEstimate?.status === 'ready' ? taxEstimate.estimate : undefined);
  const total = totals?.total ?? cart?.total;
  const recovery = status === 'failed' ? error?.recovery : undefined;

  const choose = (next: string) => {
    onChoose(next);
    // What was typed is the address of the new card alone.
    const billingAddress = next === NEW_CARD ? normalizeBillingAddress(address.address) : undefined;
    checkout.send({ type: 'bill', billingAddress });
  };
  const choosePayment = async (): Promise<PaymentChoice | undefined> => {
    if (platform === ZELL_MONEY) return { kind: 'charge', paymentMethodId: zellAccount, isNew: true };
    if (!isNewCard)
      return { kind: 'charge', paymentMethodId: methodId, ...(methodAddress && { methodAddress }) };
    const billingAddress = address.isComplete ? normalizeBillingAddress(address.address) : undefined;
    const handler = setupHandlers.handle();
    setShowsProblems(!billingAddress);
    if (!billingAddress) {
      await handler?.check();
      return undefined;
    }
    const card = await handler?.resolvePaymentMethod({ billingAddress });
    return card && card !== 'invalid' ? { kind: 'charge', ...card, isNew: true } : undefined;
  };
  const pay = async () => {
    // Another try takes what is chosen now, which may be another card.
    if (recovery === 're-mint-cart' || (recovery && platform === APP_STORE))
      return checkout.send({ type: 'retry' });
    if (platform === APP_STORE) return checkout.send({ type: 'buy-in-app' });
    // A new card is first made known to its provider, and a second press meanwhile would pay with another one.
    if (isChoosing) return;
    setIsChoosing(true);
    const payment = await choosePayment().finally(() => setIsChoosing(false));
    if (payment) checkout.send({ type: 'confirm', payment });
  };
  const label = recovery
    ? t(recovery === 're-mint-cart' ? text.newOffer : text.tryAgain)
    : platform === APP_STORE
      ? t(text.buyInStore)
      : t(text.pay, { amount: total ? formatMoneyAmount(total, locale) : '' });
  return (
    <form
      className="zell-checkout"
      noValidate
      autoComplete="off"
      onSubmit={formSubmitHandler(() => void pay())}
    >
      {isCard && <PayWith value={methodId} disabled={isHeld} onChange={choose} />}
      {/* Also for a saved card, whose bank may ask. */}
      {isCard && (
        <div hidden={!isNewCard} inert={isHeld}>
          <StripeAddCardSlot collectsBillingAddress onFailed={(retry) => retry()} />
        </div>
      )}
      {platform === ZELL_MONEY && <ZellMoneyAccount disabled={isHeld} onChange={setZellAccount} />}
      {isNewCard && (
        <AddressFields
          form={address}
          showsProblems={showsProblems}
          disabled={isHeld}
          hasFixedCountry={false}
        />
      )}
      {platform !== APP_STORE && <BillingFields {...{ checkout, state }} disabled={isHeld} />}
      <TotalsList state={state} totals={totals} />
      <CheckoutProgress {...{ state, platform }} onApproved={() => checkout.send({ type: 'return' })} />
      <Button
        type="submit"
        variant="primary"
        size="lg"
        fullWidth
        loading={isHeld}
        disabled={!cart && !recovery}
      >
        {label}
      </Button>
      <Button variant="ghost" size="lg" fullWidth onClick={onClose}>
        {t(text.cancel)}
      </Button>
      {isCard && <PhoneWallets />}
    </form>
  );
}
