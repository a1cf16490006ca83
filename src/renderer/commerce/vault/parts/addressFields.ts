import { ADDRESS_KEYS, type AddressSlot } from '../../../../card-formats/forms/fieldRoles.ts';
import type { FormValues, UserFormField } from '../../../../card-formats/forms/userForm.ts';
import type { MessageId } from '../../../../foundation/messages/defineMessages.ts';
import type { Texts } from '../../../../foundation/messages/texts.ts';
import { VAULT_LENGTHS } from '../../../../contracts/host/vault.ts';
import { countryCodeOf } from '../../../../foundation/model/postal/countries.ts';
import type { PostalAddress } from '../../../../foundation/model/postal/postalAddresses.ts';
import { countryValueOf } from '../../forms/address/fitToField.ts';
import { text } from './messages.ts';

interface AddressField {
  key: string;
  slot: AddressSlot;
  label: MessageId;
  isRequired?: boolean;
}

const FIELDS: readonly AddressField[] = [
  { key: 'country', slot: 'country-name', label: text.country },
  { key: 'line1', slot: 'address-line1', label: text.street, isRequired: true },
  { key: 'line2', slot: 'address-line2', label: text.apartment },
  { key: 'city', slot: 'address-level2', label: text.city },
  { key: 'region', slot: 'address-level1', label: text.region },
  { key: 'postal_code', slot: 'postal-code', label: text.postalCode },
];

/** The fields of one address in a form. `section` keeps it apart from others, and begins the ids of its fields. */
export const addressFieldsOf = (
  section: 'billing' | 'contact',
  say: Texts['say'],
  { isRequired: isAsked }: { isRequired: boolean },
): UserFormField[] =>
  FIELDS.map(({ key, slot, label, isRequired }) => ({
    id: `${section}_${key}`,
    label: say(label),
    type: 'text',
    ...(isAsked && isRequired && { required: true }),
    autocomplete: `section-${section} ${slot}`,
  }));

/** The fields that hold more than the vault takes. */
export const tooLongAddressFields = (section: 'billing' | 'contact', values: FormValues): string[] =>
  FIELDS.map(({ key }) => `${section}_${key}`).filter(
    (id) => (values[id]?.trim().length ?? 0) > VAULT_LENGTHS.part,
  );

/** The address in the fields, with its country as a code, as the vault keeps it. */
export function addressIn(section: 'billing' | 'contact', values: FormValues): PostalAddress {
  const parts = FIELDS.map(({ key, slot }) => [
    ADDRESS_KEYS[slot],
    values[`${section}_${key}`]?.trim() ?? '',
  ]);
  const address: PostalAddress = Object.fromEntries(parts);
  return { ...address, country: countryCodeOf(address.country) || address.country };
}

/** What a form's fields hold for a saved address, with the country by its name. */
export const addressValuesOf = (section: 'billing' | 'contact', address: PostalAddress): FormValues =>
  Object.fromEntries(
    FIELDS.map(({ key, slot }) => {
      const value = address[ADDRESS_KEYS[slot]];
      const country = slot === 'country-name' && countryCodeOf(value);
      return [`${section}_${key}`, country ? countryValueOf(country) : value];
    }),
  );

/** On one line, for a choice or a row. */
export const addressLineOf = ({ line1, line2, city, region, postalCode }: PostalAddress): string =>
  [line1, line2, [city, region, postalCode].filter(Boolean).join(' ')].filter(Boolean).join(', ');

/** With the country, since a parcel may come from another one. */
export const shippingLineOf = (address: PostalAddress): string =>
  [addressLineOf(address), addressValuesOf('contact', address).contact_country].filter(Boolean).join(', ');
