import type { ArgsOf } from '../../../contracts/host/mainEdge.ts';
import type { VaultCredential } from '../../../contracts/host/vault.ts';
import { formatExpiry } from '../../../foundation/model/payments/paymentCard.ts';
import { mergeEdits } from '../../../foundation/resources/mergeEdits.ts';

export type LoginToSave = ArgsOf<'putOrvoBotVaultCredential'>;
export type CardToSave = ArgsOf<'updateOrvoBotVaultCard'>;
export type ContactToSave = ArgsOf<'putOrvoBotVaultContact'>;

/** What would be saved if nothing was changed. */
export const savedLoginOf = ({ id, title, username, notes, sites }: VaultCredential): LoginToSave => ({
  ...{ id, title, username, notes, sites },
  password: '',
});

export function savedCardOf({ id, notes, card }: VaultCredential): CardToSave | undefined {
  if (!card) return undefined;
  const { holderName, nickname, billingAddress, billingAddressId } = card;
  const expiry = formatExpiry({ month: card.expMonth, year: card.expYear });
  return { id, holderName, nickname, expiry, billingAddress, billingAddressId, notes };
}

export function mergedLogin(
  edited: LoginToSave,
  known: readonly LoginToSave[],
  newest: VaultCredential,
): LoginToSave {
  const merged = mergeEdits(edited, known, savedLoginOf(newest));
  const { password, username, sites } = edited;
  // A new password belongs to the user name and websites beside which it was typed.
  return password === '' ? merged : { ...merged, username, sites };
}

export function mergedCard(
  edited: CardToSave,
  known: readonly CardToSave[],
  newest: VaultCredential,
): CardToSave {
  const saved = savedCardOf(newest);
  if (!saved) return edited;
  // The address of a linked contact is the contact's, whatever the card has kept of it.
  const partsOf = ({ billingAddress, billingAddressId, ...others }: CardToSave) => ({
    ...others,
    billing: billingAddressId || billingAddress,
  });
  const { billing, ...others } = mergeEdits(partsOf(edited), known.map(partsOf), partsOf(saved));
  const { billingAddress, billingAddressId } = billing === partsOf(edited).billing ? edited : saved;
  return { ...others, billingAddress, billingAddressId };
}

/** An address is one part: a street from one computer and a town from another would be nobody's address. */
function contactPartsOf({ title, notes, contact }: Omit<ContactToSave, 'id'>) {
  const { name, email, phone, more, ...address } = contact;
  const emails = [email, ...(more?.emails ?? [])];
  const phones = [phone, ...(more?.phones ?? [])];
  return { title, notes, name, address, emails, phones };
}

export function mergedContact(
  edited: ContactToSave,
  known: readonly ContactToSave[],
  { contact, ...newest }: VaultCredential,
): ContactToSave {
  if (!contact) return edited;
  const { title, notes, name, address, emails, phones } = mergeEdits(
    contactPartsOf(edited),
    known.map(contactPartsOf),
    contactPartsOf({ ...newest, contact }),
  );
  const [email = '', ...moreEmails] = emails;
  const [phone = '', ...morePhones] = phones;
  return {
    id: edited.id,
    // The form gives a title to a contact that has none.
    title: title || edited.title,
    contact: { ...address, name, email, phone, more: { emails: moreEmails, phones: morePhones } },
    notes,
  };
}
