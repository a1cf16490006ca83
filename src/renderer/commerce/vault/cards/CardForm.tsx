import type { ReactNode } from 'react';
import type { FormValues } from '../../../../card-formats/forms/userForm.ts';
import { VAULT_LENGTHS, type VaultCard } from '../../../../contracts/host/vault.ts';
import { CARD_HOLDER_MAX_LENGTH } from '../../../../foundation/model/payments/paymentCard.ts';
import { KitField, type KitFieldProps } from '../../../platform/app-kit/fields/KitField.tsx';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { InputGroup } from '../../../platform/ui-kit/fields/InputGroup.tsx';
import { TextInput } from '../../../platform/ui-kit/fields/TextInput.tsx';
import { CardMark } from '../../payments/marks.tsx';
import { text as shared } from '../parts/messages.ts';
import type { CardFieldId } from './cardForm.ts';
import { CardNumberInput, ExpiryInput, SecurityCodeInput } from './CardInputs.tsx';
import { text } from './messages.ts';

interface CardFieldsProps {
  values: FormValues;
  /** The saved card that is being changed. */
  saved: VaultCard | undefined;
  errors: ReadonlyMap<string, string>;
  disabled: boolean;
  onChange(id: CardFieldId, value: string): void;
}

/** All but the address. */
export function CardFields({ values, saved, errors, disabled, onChange }: CardFieldsProps) {
  const say = useTranslate();
  const field = (id: CardFieldId) => ({
    value: values[id] ?? '',
    disabled,
    onChange: (value: string) => onChange(id, value),
  });
  const plain = (
    id: CardFieldId,
    { maxLength, autoComplete = 'off', placeholder, ...labelled }: PlainField,
  ): ReactNode => (
    <KitField {...labelled} requirementMarker="optional">
      {(control) => (
        <TextInput
          {...control}
          {...{ maxLength, autoComplete, placeholder }}
          name={id}
          {...field(id)}
          onChange={({ target }) => onChange(id, target.value)}
        />
      )}
    </KitField>
  );
  return (
    <>
      {saved ? (
        <KitField label={say(text.number)} hint={say(text.numberLocked)}>
          {(control) => (
            <InputGroup.Root disabled>
              <InputGroup.Input {...control} readOnly tabIndex={-1} dir="ltr" value={`•••• ${saved.last4}`} />
              <CardMark brand={saved.brand} />
            </InputGroup.Root>
          )}
        </KitField>
      ) : (
        <KitField label={say(text.number)} error={errors.get('cc_number')} isRequired>
          {(control) => <CardNumberInput {...control} {...field('cc_number')} />}
        </KitField>
      )}
      <div className="tamb-form-row">
        <KitField label={say(text.expiry)} error={errors.get('cc_exp')} isRequired>
          {(control) => <ExpiryInput {...control} {...field('cc_exp')} />}
        </KitField>
        {!saved && (
          <KitField label={say(text.securityCode)} error={errors.get('cc_csc')} isRequired>
            {(control) => <SecurityCodeInput {...control} {...field('cc_csc')} />}
          </KitField>
        )}
      </div>
      {plain('cc_name', {
        label: say(text.holderName),
        autoComplete: 'cc-name',
        maxLength: CARD_HOLDER_MAX_LENGTH,
      })}
      {plain('cc_nickname', {
        label: say(text.nickname),
        placeholder: say(text.nicknameExample),
        maxLength: CARD_HOLDER_MAX_LENGTH,
      })}
      {plain('cc_notes', {
        label: say(shared.hints),
        hint: say(shared.hintsHint),
        maxLength: VAULT_LENGTHS.notes,
      })}
    </>
  );
}

interface PlainField extends Pick<KitFieldProps, 'label' | 'hint'> {
  maxLength: number;
  autoComplete?: string;
  placeholder?: string;
}
