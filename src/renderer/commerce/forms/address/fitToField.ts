import { ADDRESS_KEYS, ADDRESS_SLOTS, type AddressSlot } from '../../../../card-formats/forms/fieldRoles.ts';
import type { FormValues } from '../../../../card-formats/forms/userForm.ts';
import { countryCodeOf, normalizeAddressText } from '../../../../foundation/model/postal/countries.ts';
import type { PostalAddress } from '../../../../foundation/model/postal/postalAddresses.ts';
import { regionOf } from '../../../../foundation/model/postal/regions.ts';
import { type AddressGroup, countryOfOption, type SlotField } from './addressGroups.ts';

const englishNames = new Intl.DisplayNames(['en'], { type: 'region' });

/** What a country field without choices of its own holds, whatever the window's language. */
export const countryValueOf = (code: string): string => englishNames.of(code) ?? code;

/** The value that stands for `text` in a field. Absent when none of its options does. */
export function fitToField(
  { options }: SlotField,
  slot: AddressSlot,
  text: string,
  country: string,
): string | undefined {
  if (text === '') return '';
  const code = slot === 'country-name' && countryCodeOf(text);
  if (code)
    return options ? options.find((option) => countryOfOption(option) === code)?.value : countryValueOf(code);
  const region = slot === 'address-level1' ? regionOf(country, text) : undefined;
  if (!options) return region?.value ?? text;
  const names = new Set(
    (region ? [region.value, region.label] : [text]).map((name) => normalizeAddressText(name)),
  );
  return options.find(({ value, label }) =>
    [value, label].some((name) => names.has(normalizeAddressText(name))),
  )?.value;
}

/** The parts of an address as values of a group's fields. What has no field, or fits no option, is left out. */
export function addressValuesOf(
  group: AddressGroup,
  address: Partial<PostalAddress>,
  country: string,
): FormValues {
  return Object.fromEntries(
    ADDRESS_SLOTS.flatMap((slot) => {
      const field = group[slot];
      const text = address[ADDRESS_KEYS[slot]];
      const value = field && text !== undefined ? fitToField(field, slot, text, country) : undefined;
      return field && value !== undefined ? [[field.id, value]] : [];
    }),
  );
}

/**
 * For an address that replaces another: a field that it doesn't fit is emptied, so that nothing of the old one stays.
 */
export function wholeAddressValuesOf(group: AddressGroup, address: PostalAddress): FormValues {
  const emptied = Object.values(group).map(({ id }) => [id, '']);
  const line1 = group['address-line2']
    ? address.line1
    : [address.line1, address.line2].filter(Boolean).join(', ');
  const values = addressValuesOf(group, { ...address, line1 }, countryCodeOf(address.country));
  return { ...Object.fromEntries(emptied), ...values };
}
