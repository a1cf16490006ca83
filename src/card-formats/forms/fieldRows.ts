import { addressSectionOf, addressSlotOf, cardRoleOf } from './fieldRoles.ts';
import type { UserFormField } from './userForm.ts';

const SHORT_SLOTS = new Set(['address-level2', 'address-level1', 'postal-code', 'country-name']);

/** Short fields that belong together have the same family. */
function familyOf(field: UserFormField): string | undefined {
  const role = cardRoleOf(field);
  if (role === 'cc_exp' || role === 'cc_csc') return 'card';
  if (SHORT_SLOTS.has(addressSlotOf(field) ?? '')) return `address ${addressSectionOf(field)}`;
  if (field.type === 'date' || field.type === 'number') return 'figure';
  return /\b(?:given|family)-name$/.test(field.autocomplete ?? '') ? 'name' : undefined;
}

/** In the form's order. Two short neighbours of one family share a row. */
export function fieldRowsOf(fields: readonly UserFormField[]): [UserFormField, ...UserFormField[]][] {
  const rows: [UserFormField, ...UserFormField[]][] = [];
  for (const field of fields) {
    const row = rows.at(-1);
    const family = familyOf(field);
    if (family && row?.length === 1 && familyOf(row[0]) === family) row.push(field);
    else rows.push([field]);
  }
  return rows;
}
