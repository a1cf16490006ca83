import { useState } from 'react';
import { Field, type FieldControl } from '../address/Field.tsx';
import { Checkbox } from '../design/controls/Checkbox.tsx';
import { TextInput } from '../design/controls/TextInput.tsx';
import { useTranslation } from '../texts/translation.tsx';
import { text } from './messages.ts';
import { EMAIL_REQUIRED, taxIdRefusal } from './refusals.ts';
import type { OpenCheckout } from './useCheckout.ts';

/** What a bill says besides the address. */
export function BillingFields({ checkout, state, disabled }: OpenCheckout & { disabled: boolean }) {
  const { t } = useTranslation();
  const { collectBillingEmail, billingEmail = '', businessDetails, submitRefused } = state;
  const [isBusiness, setIsBusiness] = useState(businessDetails !== undefined);
  const [business, setBusiness] = useState({
    name: businessDetails?.billingName ?? '',
    taxId: businessDetails?.taxId?.value ?? '',
  });
  const taxIdProblem = submitRefused && taxIdRefusal(submitRefused);
  const send = ({ name, taxId }: typeof business) =>
    checkout.send({
      type: 'bill',
      businessDetails: { billingName: name, taxId: { type: 'vat', value: taxId } },
    });
  const input = (name: keyof typeof business) => (control: FieldControl) => (
    <TextInput
      {...control}
      error={control['aria-invalid'] === true}
      disabled={disabled}
      value={business[name]}
      onChange={({ target }) => {
        const next = { ...business, [name]: target.value };
        setBusiness(next);
        send(next);
      }}
    />
  );
  return (
    <>
      {collectBillingEmail && (
        <Field
          label={t(text.email)}
          problem={submitRefused?.code === EMAIL_REQUIRED ? t(text.enterEmail) : undefined}
        >
          {(control) => (
            <TextInput
              {...control}
              error={control['aria-invalid'] === true}
              type="email"
              disabled={disabled}
              value={billingEmail}
              onChange={({ target }) => checkout.send({ type: 'bill', billingEmail: target.value })}
            />
          )}
        </Field>
      )}
      <Checkbox
        label={t(text.isBusiness)}
        checked={isBusiness}
        disabled={disabled}
        onCheckedChange={(next) => {
          setIsBusiness(next);
          send(next ? business : { name: '', taxId: '' });
        }}
      />
      {isBusiness && (
        <div className="zell-credits-pair">
          <Field label={t(text.businessName)} problem={undefined}>
            {input('name')}
          </Field>
          <Field
            label={t(text.taxId)}
            problem={taxIdProblem && (taxIdProblem.reason ?? t(text.taxIdRefused))}
          >
            {input('taxId')}
          </Field>
        </div>
      )}
    </>
  );
}
