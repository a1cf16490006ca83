import {
  ADDRESS_SLOTS,
  type AddressSlot,
  addressSectionOf,
  addressSlotOf,
  isSignInForm,
} from '../../../../card-formats/forms/fieldRoles.ts';
import type { FieldOption, FormValues, UserFormField } from '../../../../card-formats/forms/userForm.ts';
import { countryCodeOf } from '../../../../foundation/model/postal/countries.ts';

export interface SlotField {
  id: string;
  /** The form's own choices. Absent where any text will do. */
  options?: readonly FieldOption[];
  isSelect: boolean;
}

/** The fields that make up one address. */
export type AddressGroup = Partial<Record<AddressSlot, SlotField>>;

/** Whether the form may still fill a field, which it may until the user has set it. */
export type FillableTest = (fieldId: string, value: string) => boolean;

export function addressGroupsOf(fields: readonly UserFormField[]): AddressGroup[] {
  if (isSignInForm(fields)) return [];
  const bySection = new Map<string, AddressGroup>();
  for (const field of fields) {
    const slot = addressSlotOf(field);
    const isSelect = field.type === 'select';
    if (!slot || (isSelect && slot === 'address-line1')) continue;
    // What is typed into an address is shown, and sent to the lookup.
    if (field.secret || field.type === 'password') continue;
    const section = addressSectionOf(field);
    const options = isSelect && field.options?.length ? field.options : undefined;
    bySection.set(section, { [slot]: { id: field.id, options, isSelect }, ...bySection.get(section) });
  }
  const unnamed = bySection.get('');
  bySection.delete('');
  // A group without a street isn't an address: the others share its fields, such as a single country.
  const shared = unnamed?.['address-line1'] ? {} : unnamed;
  const named = [...bySection.values()].map((group) => ({ ...shared, ...group }));
  return unnamed ? [...named, unnamed] : named;
}

export const slotOfField = (group: AddressGroup, fieldId: string): AddressSlot | undefined =>
  ADDRESS_SLOTS.find((slot) => group[slot]?.id === fieldId);

export function textIn(group: AddressGroup, slot: AddressSlot, values: FormValues): string {
  const field = group[slot];
  return (field && values[field.id]) ?? '';
}

/** A site's own values may be anything, such as "840"; then the label names the country. */
export const countryOfOption = ({ value, label }: FieldOption): string =>
  countryCodeOf(label) || countryCodeOf(value);

/** The code of the country that the group names; "" when it names none. */
export function countryIn(group: AddressGroup, values: FormValues): string {
  const value = textIn(group, 'country-name', values);
  const option = group['country-name']?.options?.find((one) => one.value === value);
  return option ? countryOfOption(option) : countryCodeOf(value);
}
