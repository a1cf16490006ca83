import { type KeyboardEvent, type ReactNode, useEffect, useRef, useState } from 'react';
import { normalizeBillingAddress, useAddressForm } from '../address/addressForm.ts';
import { AddressFields } from '../address/AddressFields.tsx';
import { StripeAddCardSlot } from '../card-entry/StripeAddCardSlot.tsx';
import { useCommerce } from '../CommerceProvider.tsx';
import type { BillingAddress } from '../../client/credits/prepaid.ts';
import { countryOfLanguageTag } from '../../../foundation/model/postal/countries.ts';
import { Button } from '../design/Button.tsx';
import { Callout, CalloutAction } from '../design/controls/Callout.tsx';
import { Checkbox } from '../design/controls/Checkbox.tsx';
import { usePanelParts } from '../design/modal/panelParts.ts';
import { useTranslation } from '../texts/translation.tsx';
import { formSubmitHandler } from '../top-up/formSubmit.ts';
import { LoadingPlaceholder } from '../top-up/WalletPending.tsx';
import { SubmitAddButton } from './buttons.tsx';
import { methodFailureText } from './methodFailureText.ts';
import { useBillingInfo } from './hooks.ts';
import { text } from './messages.ts';
import { isRunning, usePaymentMethodsState } from './state.ts';

export interface AddCardPanelProps {
  /** Whoever shows the panel also closes it. */
  controlled?: boolean;
  disabled?: boolean;
  onCancel?(): void;
  /** What was typed before the panel was left. */
  typedAddress?: BillingAddress | undefined;
  onAddressTyped?(address: BillingAddress): void;
}

/** Bills of one payer go to one country, so a saved address settles it. */
export function AddCardPanel(props: AddCardPanelProps) {
  const { controlled = false, disabled = false, onCancel, ...typing } = props;
  const { teamId, busy, actions } = usePaymentMethodsState();
  const { status, billingInfo } = useBillingInfo({ teamId });
  const [country, setCountry] = useState<{ saved: string | undefined }>();
  const { t } = useTranslation();
  if (!country && status !== 'loading')
    setCountry({ saved: billingInfo?.address?.regionCode.trim() || undefined });
  const { Body, Footer } = usePanelParts();
  const leave = onCancel ?? actions.closeAdd;
  const cancel = !controlled && (
    <Button variant="ghost" size="lg" fullWidth disabled={busy} onClick={leave}>
      {t(text.cancel)}
    </Button>
  );
  const onEscape = controlled ? undefined : () => !busy && leave();
  if (country)
    return <AddCardForm {...typing} savedCountry={country.saved} {...{ disabled, cancel, onEscape }} />;
  return (
    <>
      <Body>
        <LoadingPlaceholder />
      </Body>
      {cancel && <Footer>{cancel}</Footer>}
    </>
  );
}

interface AddCardFormProps extends Pick<AddCardPanelProps, 'typedAddress' | 'onAddressTyped'> {
  savedCountry: string | undefined;
  disabled: boolean;
  cancel: ReactNode;
  onEscape: (() => void) | undefined;
}

function AddCardForm(props: AddCardFormProps) {
  const { savedCountry, disabled, cancel, onEscape, typedAddress, onAddressTyped } = props;
  const { add, mode, paymentMethods, setupHandlers, actions } = usePaymentMethodsState();
  const { Body, Footer } = usePanelParts();
  const { locale } = useCommerce();
  const { t } = useTranslation();
  const address = useAddressForm({
    seed: typedAddress,
    defaultCountry: savedCountry ?? countryOfLanguageTag(locale),
    ...(onAddressTyped && { onChange: onAddressTyped }),
  });
  const [refusals, setRefusals] = useState(0);
  const [retryLoad, setRetryLoad] = useState<(() => void) | null>(null);
  const form = useRef<HTMLFormElement>(null);
  const isSending = disabled || isRunning(add);

  const save = async () => {
    const billingAddress = address.isComplete ? normalizeBillingAddress(address.address) : undefined;
    if (billingAddress) return actions.submitAdd({ billingAddress });
    await setupHandlers.handle()?.check();
    setRefusals((count) => count + 1);
  };
  useEffect(() => {
    if (refusals > 0) form.current?.querySelector<HTMLElement>('[aria-invalid="true"]')?.focus();
  }, [refusals]);
  /** Closes only the form, not the dialog around it. An open list handles Escape itself. */
  const leaveOnEscape = (event: KeyboardEvent) => {
    const { key, target, currentTarget, nativeEvent, defaultPrevented } = event;
    if (!onEscape || key !== 'Escape' || nativeEvent.isComposing || defaultPrevented) return;
    if (!(target instanceof Element) || !currentTarget.contains(target)) return;
    if (target.getAttribute('aria-expanded') === 'true') return;
    event.preventDefault();
    onEscape();
  };
  return (
    <form
      ref={form}
      noValidate
      autoComplete="off"
      onSubmit={formSubmitHandler(() => void save())}
      onKeyDown={leaveOnEscape}
    >
      <Body>
        <StripeAddCardSlot collectsBillingAddress onFailed={(retry) => setRetryLoad(() => retry)} />
        {retryLoad && (
          <Callout tone="danger" variant="tint" role="alert">
            <span>{t(text.cardEntryFailed)}</span>
            <CalloutAction>
              <Button
                size="sm"
                onClick={() => {
                  setRetryLoad(null);
                  retryLoad();
                }}
              >
                {t(text.tryAgain)}
              </Button>
            </CalloutAction>
          </Callout>
        )}
        <AddressFields
          form={address}
          showsProblems={refusals > 0}
          disabled={isSending}
          hasFixedCountry={savedCountry !== undefined}
        />
        {mode === 'manage' && paymentMethods.length > 0 && (
          <Checkbox
            label={t(text.useAsDefault)}
            checked={add.makeDefault}
            onCheckedChange={actions.setAddMakeDefault}
            disabled={isSending}
          />
        )}
        {add.status === 'requires-action' && <Callout>{t(text.confirmWithBank)}</Callout>}
        {add.status === 'failed' && (
          <Callout tone="danger" variant="tint" role="alert">
            {methodFailureText(add.error, t)}
          </Callout>
        )}
      </Body>
      <Footer>
        <SubmitAddButton sendsForm />
        {cancel}
      </Footer>
    </form>
  );
}
