import { type RefObject, useEffect, useRef } from 'react';
import { useSteadyOrder } from '../../../foundation/page/useSteadyOrder.ts';
import type { BillingAddress, SavedPaymentMethod } from '../../client/credits/prepaid.ts';
import { StripeAddCardSlot } from '../card-entry/StripeAddCardSlot.tsx';
import { useCommerce, useCommerceLanguage } from '../CommerceProvider.tsx';
import { Button } from '../design/Button.tsx';
import { Callout, CalloutAction } from '../design/controls/Callout.tsx';
import { CreditcardFrontIcon, PlusSmIcon } from '../design/icons/icons.ts';
import { InPlaceModalContainer } from '../design/inPlaceContainer.tsx';
import { ConfirmDialog } from '../design/modal/ConfirmDialog.tsx';
import type { ModalFocus } from '../design/modal/modalContext.ts';
import { usePanelParts } from '../design/modal/panelParts.ts';
import { Text } from '../design/Text.tsx';
import { useTranslation } from '../texts/translation.tsx';
import { LoadingPlaceholder } from '../top-up/WalletPending.tsx';
import { AddCardPanel } from './AddCardPanel.tsx';
import { RemoveButton, SetDefaultButton, UseForRenewalButton } from './buttons.tsx';
import { CardsElsewhere } from './CardsElsewhere.tsx';
import { methodFailureText } from './methodFailureText.ts';
import { usePaymentMethods, useStripePublishableKey } from './hooks.ts';
import { paymentMethodDetail, paymentMethodLabel, paymentMethodUnusable } from './labels.ts';
import { text } from './messages.ts';
import { PaymentMethodsProvider, type PaymentMethodsProviderProps } from './PaymentMethodsProvider.tsx';
import { isAdding, usePaymentMethodsState } from './state.ts';

export interface PaymentMethodsManageViewProps
  extends Omit<PaymentMethodsProviderProps, 'children'>,
    Pick<StepsProps, 'typedAddress' | 'onAddressTyped'> {
  /** Reports that somebody has seen the list. */
  trackView?: boolean;
}

/** The saved payment methods, and the way to another card. A panel for a dialog. */
export function PaymentMethodsManageView(props: PaymentMethodsManageViewProps) {
  const { trackView = false, typedAddress, onAddressTyped, ...provider } = props;
  const { mode = 'manage', addOpen } = provider;
  const { tracker } = useCommerce();
  useEffect(() => {
    if (trackView) tracker.track({ name: 'payment_methods_viewed', mode });
  }, [trackView, tracker, mode]);
  return (
    <PaymentMethodsProvider {...provider}>
      <Steps isControlled={addOpen !== undefined} {...{ typedAddress, onAddressTyped }} />
    </PaymentMethodsProvider>
  );
}

interface StepsProps {
  isControlled: boolean;
  /** What was typed for a card that isn't saved yet, also before the dialog was closed. */
  typedAddress: BillingAddress | undefined;
  onAddressTyped(address: BillingAddress | undefined): void;
}

function Steps({ isControlled, typedAddress, onAddressTyped }: StepsProps) {
  const { add, busy, actions } = usePaymentMethodsState();
  const { Surface, Header, Title, Body, swapStep } = usePanelParts();
  const { t } = useTranslation();
  const title = useRef<HTMLHeadingElement>(null);
  const addButton = useRef<HTMLButtonElement>(null);
  const isAdded = add.status === 'added';
  useEffect(() => {
    if (isAdded) onAddressTyped(undefined);
  }, [isAdded, onAddressTyped]);
  return (
    <Surface>
      <Header hideClose={busy}>
        <Title ref={title} tabIndex={-1}>
          {t(text.title)}
        </Title>
      </Header>
      {isAdding(add) ? (
        <AddCardPanel
          controlled={isControlled}
          {...{ typedAddress, onAddressTyped }}
          onCancel={() => swapStep(actions.closeAdd, () => addButton.current)}
        />
      ) : (
        <Body>
          <MethodList addRef={addButton} onAdd={() => swapStep(actions.openAdd, () => title.current)} />
        </Body>
      )}
    </Surface>
  );
}

function MethodList({ addRef, onAdd }: { addRef: RefObject<HTMLButtonElement | null>; onAdd(): void }) {
  const { busy, canAdd, mode, provider, teamId } = usePaymentMethodsState();
  const { status, paymentMethods, refresh } = usePaymentMethods({ provider, teamId });
  const cardEntry = useStripePublishableKey();
  const { t } = useTranslation();
  const isLoading = status === 'loading' || cardEntry.status === 'loading';
  // The service lists the default one first.
  const methods = useSteadyOrder(paymentMethods, 'paymentMethodId');
  useEffect(() => {
    if (!isLoading) addRef.current?.focus();
  }, [isLoading, addRef]);
  // The button that was pressed may be gone, and the focus with it: to nowhere, or to what lies below the dialog.
  useEffect(() => {
    const { activeElement } = document;
    const isHere = addRef.current?.closest('[role="dialog"]')?.contains(activeElement);
    if (!busy && !isHere && !activeElement?.closest('[role="alertdialog"]')) addRef.current?.focus();
  }, [busy, paymentMethods, addRef]);

  if (isLoading) return <LoadingPlaceholder />;
  return (
    <>
      {status === 'error' && canAdd && (
        <Callout tone="danger" variant="tint" role="alert">
          <span>{t(text.loadFailed)}</span>
          <CalloutAction>
            <Button size="sm" onClick={() => void refresh()}>
              {t(text.tryAgain)}
            </Button>
          </CalloutAction>
        </Callout>
      )}
      {paymentMethods.length > 0 && (
        <ul className="zell-methods">
          {methods.map((method) => (
            <MethodRow key={method.paymentMethodId} method={method} />
          ))}
        </ul>
      )}
      {canAdd ? (
        <Button ref={addRef} fullWidth disabled={busy} onClick={onAdd}>
          <PlusSmIcon aria-hidden />
          {t(text.addCard)}
        </Button>
      ) : (
        <CardsElsewhere />
      )}
      {mode === 'fix' && (
        // A bank may ask about a saved card as well, and the provider then asks its owner.
        <div hidden>
          <StripeAddCardSlot onFailed={() => {}} />
        </div>
      )}
    </>
  );
}

function MethodRow({ method }: { method: SavedPaymentMethod }) {
  const { paymentMethodId: id, isDefault } = method;
  const { locale } = useCommerce();
  const { t } = useTranslation();
  const attempt = usePaymentMethodsState().attempts[id];
  const isUnusable = paymentMethodUnusable(method);
  const detail = paymentMethodDetail(method, t, locale) ?? (isDefault ? t(text.isDefault) : undefined);
  return (
    <li>
      <CreditcardFrontIcon aria-hidden />
      <div>
        <Text>{paymentMethodLabel(method, t)}</Text>
        {detail && (
          <Text size="subtext2" color={isUnusable ? 'destructive' : 'tertiary'}>
            {detail}
          </Text>
        )}
        {attempt?.status === 'failed' && (
          <Text size="subtext2" color="destructive" role="alert">
            {methodFailureText(attempt.error, t)}
          </Text>
        )}
        {attempt?.status === 'fixed' && (
          <Text size="subtext2" color="success" role="status">
            {t(text.renewalPaid)}
          </Text>
        )}
      </div>
      {!isUnusable && <SetDefaultButton paymentMethodId={id} />}
      {!isUnusable && <UseForRenewalButton paymentMethodId={id} />}
      <RemoveButton paymentMethodId={id} />
      <RemovePaymentMethodConfirm paymentMethodId={id} label={paymentMethodLabel(method, t)} />
    </li>
  );
}

export interface RemovePaymentMethodConfirmProps {
  paymentMethodId: string;
  label: string;
  /** What gets the focus afterwards; the button that was pressed when left out. */
  finalFocus?: ModalFocus;
}

function RemovePaymentMethodConfirm(props: RemovePaymentMethodConfirmProps) {
  const { paymentMethodId: id, label, finalFocus } = props;
  const { attempts, actions } = usePaymentMethodsState();
  const language = useCommerceLanguage();
  const { t } = useTranslation();
  return (
    <InPlaceModalContainer>
      {(container) => (
        <ConfirmDialog
          container={container}
          {...language}
          role="alertdialog"
          open={attempts[id]?.status === 'confirming'}
          onOpenChange={(isOpen) => !isOpen && actions.cancelRemove(id)}
          onConfirm={() => actions.confirmRemove(id)}
          title={t(text.removeTitle, { card: label })}
          description={t(text.removeBody)}
          confirmLabel={t(text.remove)}
          confirmVariant="destructive"
          cancelLabel={t(text.keep)}
          initialFocus="cancel"
          {...(finalFocus && { finalFocus })}
        />
      )}
    </InPlaceModalContainer>
  );
}
