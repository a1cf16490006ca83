import { useEffect, useRef, useState } from 'react';
import { normalizeBillingAddress, useAddressForm } from '../address/addressForm.ts';
import { AddressFields } from '../address/AddressFields.tsx';
import { StripeAddCardSlot } from '../card-entry/CardField.tsx';
import { useCommerce } from '../CommerceProvider.tsx';
import { countryOfLanguageTag } from '../../../foundation/model/postal/countries.ts';
import { Callout } from '../design/controls/Callout.tsx';
import { Checkbox } from '../design/controls/Checkbox.tsx';
import { usePanelParts } from '../design/modal/panelParts.ts';
import { useTranslation } from '../texts/translation.tsx';
import { submitsForm } from '../top-up/formSubmit.ts';
import { LoadingPlaceholder } from '../top-up/WalletPending.tsx';
import { SubmitAddButton } from './buttons.tsx';
import { methodFailureText } from './failureText.ts';
import { useBillingAddress } from './hooks.ts';
import { text } from './messages.ts';
import { isRunning, usePaymentMethodsState } from './state.ts';

/** Bills of one payer go to one country, so a saved address settles it. */
export function AddCardPanel() {
  const { status, billingAddress } = useBillingAddress();
  const [country, setCountry] = useState<{ saved: string | undefined }>();
  if (!country && status !== 'loading') setCountry({ saved: billingAddress?.regionCode.trim() || undefined });
  const { Body } = usePanelParts();
  if (country) return <AddCardForm savedCountry={country.saved} />;
  return (
    <Body>
      <LoadingPlaceholder />
    </Body>
  );
}

function AddCardForm({ savedCountry }: { savedCountry: string | undefined }) {
  const { add, mode, paymentMethods, setupHandlers, actions } = usePaymentMethodsState();
  const { Body, Footer } = usePanelParts();
  const { locale } = useCommerce();
  const { t } = useTranslation();
  const address = useAddressForm({ defaultCountry: savedCountry ?? countryOfLanguageTag(locale) });
  const [refusals, setRefusals] = useState(0);
  const form = useRef<HTMLFormElement>(null);
  const isSending = isRunning(add);

  const save = async () => {
    const billingAddress = address.isComplete ? normalizeBillingAddress(address.address) : undefined;
    if (billingAddress) return actions.submitAdd({ billingAddress });
    await setupHandlers.handle()?.check();
    setRefusals((count) => count + 1);
  };
  useEffect(() => {
    if (refusals > 0) form.current?.querySelector<HTMLElement>('[aria-invalid="true"]')?.focus();
  }, [refusals]);
  return (
    <form ref={form} noValidate autoComplete="off" onSubmit={submitsForm(() => void save())}>
      <Body>
        <StripeAddCardSlot />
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
        <SubmitAddButton />
      </Footer>
    </form>
  );
}
