import { ADDRESS_KEYS, ADDRESS_SLOTS, type AddressSlot } from '../../../../card-formats/forms/fieldRoles.ts';
import type { FormValues } from '../../../../card-formats/forms/userForm.ts';
import { countryCodeOf, normalizeAddressText } from '../../../../foundation/model/postal/countries.ts';
import {
  type PostalAddress,
  parsePastedAddress,
} from '../../../../foundation/model/postal/postalAddresses.ts';
import { fitsCountry, regionOfPostalCode } from '../../../../foundation/model/postal/postalCodes.ts';
import { regionOf, regionsOf } from '../../../../foundation/model/postal/regions.ts';
import { type AddressGroup, countryIn, type FillableTest, textIn } from './addressGroups.ts';
import { addressValuesOf } from './fitToField.ts';

const DETAIL_SLOTS = ['address-line2', 'address-level2', 'address-level1', 'postal-code'] as const;

/** The first contact that has the typed street, and disagrees with nothing else that was typed. */
function matchSavedContact(
  contacts: readonly PostalAddress[],
  group: AddressGroup,
  values: FormValues,
): PostalAddress | undefined {
  const typed = (slot: AddressSlot) => normalizeAddressText(textIn(group, slot, values));
  const agree = (one: string, other: string) => one === '' || other === '' || one === other;
  const street = typed('address-line1');
  if (street === '') return undefined;
  return contacts.find(
    (contact) =>
      normalizeAddressText(contact.line1) === street &&
      agree(countryCodeOf(contact.country), countryIn(group, values)) &&
      DETAIL_SLOTS.every((slot) => agree(normalizeAddressText(contact[ADDRESS_KEYS[slot]]), typed(slot))),
  );
}

export interface AddressChange {
  group: AddressGroup;
  slot: AddressSlot;
  previousText: string;
  /** The form's values after the change. */
  values: FormValues;
  isFillable: FillableTest;
  contacts: readonly PostalAddress[];
  homeCountry: string;
  defaultCountry?: string;
}

/** The values that follow for the rest of an address when one field changes. Only a paste sets the street. */
export function autofillAddress(change: AddressChange): FormValues {
  const { group, slot, values, isFillable, homeCountry, defaultCountry } = change;
  const next: Partial<PostalAddress> = { ...(slot === 'address-line1' && pastedAddressOf(change)) };
  const country = () => (next.country ? countryCodeOf(next.country) : countryIn(group, values));
  const soFar = () => ({ ...values, ...addressValuesOf(group, next, country() || homeCountry) });
  const fill = (target: AddressSlot, text: string) => {
    const field = group[target];
    if (field && text.trim() !== '' && isFillable(field.id, textIn(group, target, values)))
      next[ADDRESS_KEYS[target]] ??= text;
  };

  const contact = slot === 'address-line1' && matchSavedContact(change.contacts, group, soFar());
  if (contact) {
    for (const detail of DETAIL_SLOTS) fill(detail, contact[ADDRESS_KEYS[detail]]);
    fill('country-name', countryCodeOf(contact.country));
  }
  if (
    defaultCountry &&
    slot !== 'country-name' &&
    ADDRESS_SLOTS.some((one) => textIn(group, one, values).trim())
  )
    fill('country-name', defaultCountry);
  if (slot === 'address-line1' || slot === 'postal-code' || slot === 'country-name')
    fill(
      'address-level1',
      regionOfPostalCode(country() || homeCountry, textIn(group, 'postal-code', soFar())),
    );
  return addressValuesOf(group, next, country() || homeCountry);
}

function pastedAddressOf({ group, previousText, values, homeCountry }: AddressChange) {
  const text = textIn(group, 'address-line1', values);
  // Where the other parts have no fields, taking the text apart would lose them.
  const isPaste = text.length - previousText.length > 1 && group['postal-code'] !== undefined;
  const parsed = isPaste && parsePastedAddress(text);
  if (!parsed) return undefined;
  const { postalCode, line1, line2 } = parsed;
  const isAtHome = !fitsCountry(countryIn(group, values), postalCode) && fitsCountry(homeCountry, postalCode);
  return {
    ...parsed,
    line1: line2 && !group['address-line2'] ? `${line1}, ${line2}` : line1,
    country: parsed.country || (isAtHome && homeCountry) || undefined,
  };
}

/** The region field's new value. Absent when it stays. */
export function regionAfterCountryChange(
  group: AddressGroup,
  before: FormValues,
  after: FormValues,
): string | undefined {
  const field = group['address-level1'];
  const region = textIn(group, 'address-level1', after);
  if (!field || field.options || region === '') return undefined;
  const [oldCountry, country] = [countryIn(group, before), countryIn(group, after)];
  const hasRegionChanged = region !== textIn(group, 'address-level1', before);
  let next = region;
  if (oldCountry && oldCountry !== country && !hasRegionChanged) {
    const label = regionOf(oldCountry, region)?.label;
    next = (country && label && regionOf(country, label)?.value) || '';
  } else if (!country && field.isSelect && hasRegionChanged) next = '';
  else if (regionsOf(country).length > 0) next = regionOf(country, region)?.value ?? '';
  return next === region ? undefined : next;
}
