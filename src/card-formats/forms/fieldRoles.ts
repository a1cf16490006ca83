import type { FormRequest, UserFormField } from './userForm.ts';

/** The slots of an address, each with its key in a postal address. */
export const ADDRESS_KEYS = {
  'address-line1': 'line1',
  'address-line2': 'line2',
  'address-level2': 'city',
  'address-level1': 'region',
  'postal-code': 'postalCode',
  'country-name': 'country',
} as const;
export type AddressSlot = keyof typeof ADDRESS_KEYS;
export const ADDRESS_SLOTS = Object.keys(ADDRESS_KEYS) as AddressSlot[];

const CARD_ROLES = ['cc_number', 'cc_exp', 'cc_name', 'cc_csc'] as const;
export type CardRole = (typeof CARD_ROLES)[number];

const hintsOf = ({ autocomplete = '' }: UserFormField) => autocomplete.toLowerCase().trim().split(/\s+/);

export function addressSlotOf(field: UserFormField): AddressSlot | undefined {
  const hint = hintsOf(field).at(-1);
  if (hint === 'street-address') return 'address-line1';
  return hint === 'country' ? 'country-name' : ADDRESS_SLOTS.find((slot) => slot === hint);
}

/** Which of a form's addresses the field belongs to: "billing", "section-home". "" for none. */
export const addressSectionOf = (field: UserFormField): string => hintsOf(field).slice(0, -1).join(' ');

export const cardRoleOf = (field: UserFormField): CardRole | undefined =>
  CARD_ROLES.find((role) => field.id === role || hintsOf(field).at(-1) === role.replace('_', '-'));

export const fieldWithRole = (fields: readonly UserFormField[], role: CardRole): UserFormField | undefined =>
  fields.find((field) => cardRoleOf(field) === role);

const namesOf = ({ id, label, autocomplete = '' }: UserFormField) => `${id} ${label} ${autocomplete}`;

export const looksLikePassword = (field: UserFormField): boolean =>
  /pass(?:word|phrase|wd)/i.test(namesOf(field));

export const looksLikeUserName = (field: UserFormField): boolean =>
  /user[ _-]?(?:name|id)|\blogin\b/i.test(namesOf(field));

export const isPassword = (field: UserFormField): boolean =>
  field.type === 'password' || (field.secret === true && looksLikePassword(field));

/** Whether the form asks for a password, and otherwise only for what a sign-in takes. */
export const isSignInForm = (fields: readonly UserFormField[]): boolean =>
  fields.some(isPassword) &&
  fields.every(
    (field) =>
      isPassword(field) || looksLikeUserName(field) || ['email', 'otp', 'checkbox'].includes(field.type),
  );

/** What the vault can keep of a form. */
export function vaultItemKindOf({ fields }: FormRequest): 'card' | 'login' | 'contact' | undefined {
  if (fieldWithRole(fields, 'cc_number')) return 'card';
  if (isSignInForm(fields)) return 'login';
  return fields.some((field) => addressSlotOf(field) === 'address-line1') ? 'contact' : undefined;
}
