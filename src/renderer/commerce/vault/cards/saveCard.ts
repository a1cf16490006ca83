import type { FormValues } from '../../../../card-formats/forms/userForm.ts';
import type { VaultCredential } from '../../../../contracts/host/vault.ts';
import { formatExpiry, parseExpiry } from '../../../../foundation/model/payments/paymentCard.ts';
import type { PostalAddress } from '../../../../foundation/model/postal/postalAddresses.ts';
import { structuralEquals } from '../../../../foundation/resources/structuralEquals.ts';
import { type CardToSave, savedCardOf } from '../../../client/vault/mergedItems.ts';
import type { VaultStore } from '../../../client/vault/vault.ts';
import { addressIn, addressValuesOf } from '../parts/addressFields.ts';
import type { BillingChoice } from './cardForm.ts';

interface FilledCard {
  values: FormValues;
  billing: BillingChoice;
  /** The card that is changed. Absent for a new one. */
  saved?: VaultCredential;
}

const NO_ADDRESS: PostalAddress = { line1: '', line2: '', city: '', region: '', postalCode: '', country: '' };

type Vault = Pick<VaultStore, 'putContact' | 'createCard' | 'updateCard' | 'savedAddresses'>;

/** Serves one dialog. A new address is saved as a contact first, and another try repeats only what failed. */
export function createCardSaver(vault: Vault) {
  let contact: { id: string; address: PostalAddress } | undefined;
  const tries: CardToSave[] = [];

  async function saveContact(address: PostalAddress, name: string): Promise<string> {
    if (!contact || !structuralEquals(contact.address, address)) {
      const { id } = await vault.putContact({
        id: contact?.id ?? '',
        title: address.line1,
        contact: { ...address, name, phone: '', email: '' },
      });
      contact = { id, address };
    }
    return contact.id;
  }

  return async ({ values, billing, saved }: FilledCard): Promise<VaultCredential> => {
    const field = (name: string) => values[name]?.trim() ?? '';
    // The contact's address may have changed since it was written into the form.
    const linked =
      billing.kind === 'saved' ? vault.savedAddresses.get().find((one) => one.id === billing.id) : undefined;
    const address =
      billing.kind === 'none'
        ? NO_ADDRESS
        : addressIn('billing', linked ? addressValuesOf('billing', linked.contact) : values);
    const savesContact = billing.kind === 'new' && billing.savesContact;
    const billingAddressId = savesContact ? await saveContact(address, field('cc_name')) : (linked?.id ?? '');
    const expiry = parseExpiry(field('cc_exp'));
    const cc_exp = expiry ? formatExpiry(expiry) : field('cc_exp');
    if (saved) {
      const card = {
        id: saved.id,
        holderName: field('cc_name'),
        nickname: field('cc_nickname'),
        expiry: cc_exp,
        billingAddress: address,
        billingAddressId,
        notes: field('cc_notes'),
      };
      const opened = savedCardOf(saved);
      const known = opened ? [opened, ...tries] : [];
      tries.push(card);
      return vault.updateCard(card, known);
    }
    const all = {
      cc_number: field('cc_number'),
      cc_exp,
      cc_csc: field('cc_csc'),
      cc_name: field('cc_name'),
      cc_nickname: field('cc_nickname'),
      cc_notes: field('cc_notes'),
      billing_line1: address.line1,
      billing_line2: address.line2,
      billing_city: address.city,
      billing_region: address.region,
      billing_postal_code: address.postalCode,
      billing_country: address.country,
      billing_address_id: billingAddressId,
    };
    return vault.createCard(Object.fromEntries(Object.entries(all).filter(([, value]) => value !== '')));
  };
}
