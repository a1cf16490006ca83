import {
  type AddressSlot,
  addressSlotOf,
  isPassword,
  vaultItemKindOf,
} from '../../card-formats/forms/fieldRoles.ts';
import {
  destinationOf,
  type FormRequest,
  type FormValues,
  type UserFormField,
  VAULT_LABEL_KEY,
} from '../../card-formats/forms/userForm.ts';
import type { vaultOf } from '../vault/vaultItems.ts';
import { Refused } from '../world/refused.ts';

type Vault = ReturnType<typeof vaultOf>;

/** Gives the submission's effect. A vault that refuses doesn't fail the form. */
export function saveFormToVault(vault: Vault, form: FormRequest, values: FormValues) {
  try {
    save(vault, form, values);
    return 'saved-to-vault';
  } catch (error) {
    if (error instanceof Refused) return 'vault-save-failed';
    throw error;
  }
}

function save(vault: Vault, form: FormRequest, values: FormValues) {
  const valueOf = (matches: (field: UserFormField) => boolean) =>
    values[form.fields.find(matches)?.id ?? ''] ?? '';
  const slot = (wanted: AddressSlot) => valueOf((field) => addressSlotOf(field) === wanted);
  switch (vaultItemKindOf(form)) {
    case 'card':
      return vault.addCard(values);
    case 'login': {
      const site = destinationOf(form);
      return vault.putLogin('', {
        title: site?.hostname ?? form.title,
        username: valueOf((field) => !isPassword(field) && ['text', 'email'].includes(field.type)),
        password: valueOf(isPassword),
        sites: site ? [site.origin] : [],
        notes: '',
      });
    }
    case 'contact':
      return vault.putContact('', {
        title: values[VAULT_LABEL_KEY] ?? form.title,
        contact: {
          name: '',
          email: valueOf(({ type }) => type === 'email'),
          phone: valueOf(({ type }) => type === 'tel'),
          line1: slot('address-line1'),
          line2: slot('address-line2'),
          city: slot('address-level2'),
          region: slot('address-level1'),
          postalCode: slot('postal-code'),
          country: slot('country-name'),
        },
      });
    case undefined:
      throw new Refused('invalid', 'The vault has no place for this form.');
  }
}
