import type { FormValues } from '../../../../card-formats/forms/userForm.ts';
import {
  type AddressParts,
  type AddressSuggestion,
  tambAddressSuggestionLine,
} from '../../../../contracts/host/addresses.ts';
import { countryCodeOf } from '../../../../foundation/model/postal/countries.ts';
import { normalizePostalCode } from '../../../../foundation/model/postal/postalCodes.ts';
import { type AddressGroup, countryIn, type FillableTest, textIn } from './addressGroups.ts';
import { addressValuesOf, countryValueOf, fitToField } from './fitToField.ts';

export interface PostalLookup {
  fieldId: string;
  code: string;
  query: string;
}

interface AddressState {
  group: AddressGroup;
  values: FormValues;
  isFillable: FillableTest;
  homeCountry: string;
}

const PLACE_PARTS = [
  ['address-level2', 'city'],
  ['address-level1', 'state'],
] as const;

const countryOfParts = ({ countryCode = '', country = '' }: AddressParts) =>
  countryCodeOf(countryCode) || countryCodeOf(country);

/** Absent unless a new, whole code was typed, and its answer could still fill something. */
export function postalLookupOf(
  { group, values, isFillable, homeCountry }: AddressState,
  before: FormValues,
): PostalLookup | undefined {
  const field = group['postal-code'];
  const country = countryIn(group, values) || homeCountry;
  const [code, oldCode] = [values, before].map((of) =>
    normalizePostalCode(country, textIn(group, 'postal-code', of)),
  );
  const canFill = PLACE_PARTS.some(
    ([slot]) => group[slot] && isFillable(group[slot].id, textIn(group, slot, values)),
  );
  if (!field || !code || code === oldCode || !canFill) return undefined;
  // The same digits are a code in many countries.
  const query = country === homeCountry ? code : `${code}, ${countryValueOf(country)}`;
  return { fieldId: field.id, code, query };
}

/** The city and region to fill in. Absent when the answer is about another place than the form. */
export function applyPostalLookup(
  { group, values, isFillable, homeCountry }: AddressState,
  { code }: PostalLookup,
  parts: AddressParts,
): FormValues | undefined {
  const country = countryIn(group, values) || homeCountry;
  if (normalizePostalCode(country, parts.postalCode ?? '') !== code) return undefined;
  if ((countryOfParts(parts) || country) !== country) return undefined;
  const filled: [string, string][] = [];
  for (const [slot, part] of PLACE_PARTS) {
    const field = group[slot];
    const value = field && fitToField(field, slot, parts[part] ?? '', country);
    if (!field || !value) continue;
    const current = textIn(group, slot, values);
    if (isFillable(field.id, current)) filled.push([field.id, value]);
    else if (field.options && current !== value) return undefined;
  }
  return Object.fromEntries(filled);
}

/** `parts` is absent when the suggestion couldn't be resolved. The second line stays the user's. */
export function applyAddressSuggestion(
  group: AddressGroup,
  suggestion: AddressSuggestion,
  parts: AddressParts | undefined,
): FormValues {
  const street = group['address-line1'];
  if (!street) return {};
  if (Object.keys(group).length === 1)
    return { [street.id]: parts?.formatted ?? tambAddressSuggestionLine(suggestion) };
  if (!parts) return { [street.id]: suggestion.title };
  const { street: line1, city = '', state: region = '', postalCode = '' } = parts;
  const country = countryOfParts(parts);
  return addressValuesOf(group, { line1, city, region, postalCode, country: country || undefined }, country);
}
