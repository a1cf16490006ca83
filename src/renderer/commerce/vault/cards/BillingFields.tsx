import { useMemo } from 'react';
import type { FormValues, UserFormField } from '../../../../card-formats/forms/userForm.ts';
import { countryOfLanguageTag } from '../../../../foundation/model/postal/countries.ts';
import type { SavedAddress } from '../../../client/vault/vault.ts';
import { KitField } from '../../../platform/app-kit/fields/KitField.tsx';
import { KitText } from '../../../platform/app-kit/text/KitText.tsx';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { countryValueOf } from '../../forms/address/fitToField.ts';
import { useAddresses } from '../../forms/address/useAddresses.ts';
import { PlainChoice } from '../../forms/controls/PlainChoice.tsx';
import { AddressFields } from '../parts/AddressFields.tsx';
import type { ItemDraft } from '../parts/useItemDraft.ts';
import { addressFieldsOf, addressLineOf } from '../parts/addressFields.ts';
import type { BillingChoice } from './cardForm.ts';
import { text } from './messages.ts';

interface BillingFieldsProps {
  draft: ItemDraft;
  values: FormValues;
  billing: BillingChoice;
  contacts: readonly SavedAddress[];
  canAct: boolean;
  errors: ReadonlyMap<string, string>;
  onBillingChange(billing: BillingChoice): void;
}

const NEW = 'new';

/** The card's address: none, a saved contact's, or a new one. */
export function BillingFields({
  draft,
  values,
  billing,
  contacts,
  canAct,
  errors,
  onBillingChange,
}: BillingFieldsProps) {
  const say = useTranslate();
  const fields = useMemo(() => addressFieldsOf('billing', say, { isRequired: true }), [say]);
  const addresses = useAddresses({ fields, values: draft.store, guessed: draft.guessed, canAct });
  const { assistant, groups } = addresses;

  function choose(picked: string) {
    const entered = billing.kind === 'none' ? values['billing_country'] : '';
    assistant.abortAll();
    draft.store.write(blankValuesOf(fields));
    draft.guessed.clear();
    const contact = contacts.find(({ id }) => id === picked)?.contact;
    const [group] = groups;
    if (contact && group) {
      assistant.replace(group, contact);
      return onBillingChange({ kind: 'saved', id: picked });
    }
    if (picked !== NEW) return onBillingChange({ kind: 'none' });
    const home = countryOfLanguageTag(navigator.language);
    draft.store.write({ billing_country: entered || (home && countryValueOf(home)) });
    onBillingChange({ kind: 'new', savesContact: true });
  }
  const options = [
    { value: '', label: say(text.noBilling) },
    ...contacts.map(({ id, title, contact }) => {
      const line = addressLineOf(contact);
      // A contact that was saved with a card is called by its street.
      return { value: id, label: line.startsWith(title) ? line : `${title}, ${line}` };
    }),
    { value: NEW, label: say(text.newBilling) },
  ];
  return (
    <>
      <KitField label={say(text.billing)}>
        {({ id }) => (
          <PlainChoice
            id={id}
            name="billing"
            options={options}
            value={billing.kind === 'saved' ? billing.id : billing.kind === 'new' ? NEW : ''}
            disabled={!canAct}
            onChange={choose}
          />
        )}
      </KitField>
      {billing.kind === 'new' && (
        <>
          <AddressFields {...{ fields, values, addresses, canAct, errors }} />
          {billing.savesContact && (
            <KitText as="p" level="label" color="tertiary">
              {say(text.savedAsContact)}
            </KitText>
          )}
        </>
      )}
    </>
  );
}

const blankValuesOf = (fields: readonly UserFormField[]) =>
  Object.fromEntries(fields.map(({ id }) => [id, '']));
