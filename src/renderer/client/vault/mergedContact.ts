import type { ArgsOf } from '../../../contracts/host/mainEdge.ts';
import type { VaultCredential } from '../../../contracts/host/vault.ts';
import { structuralEquals } from '../../../foundation/resources/structuralEquals.ts';

type ContactToSave = ArgsOf<'putOrvoBotVaultContact'>;

/** An address is one part: a street of one computer and a town of another would be nobody's. */
function partsOf({ title, notes, contact }: Omit<ContactToSave, 'id'>) {
  const { name, email, phone, more, ...address } = contact;
  const emails = [email, ...(more?.emails ?? [])];
  const phones = [phone, ...(more?.phones ?? [])];
  return { title, notes, name, address, emails, phones };
}

/**
 * A contact is saved as a whole. What the user has left as it is in each of `known` is taken from the `newest`, since
 * another computer may have changed it.
 */
export function mergedContact(
  edited: ContactToSave,
  { known, newest }: { known: readonly ContactToSave[]; newest: VaultCredential | undefined },
): ContactToSave {
  if (!newest?.contact) return edited;
  const typed = partsOf(edited);
  const before = known.map(partsOf);
  const now = partsOf({ ...newest, contact: newest.contact });
  const pick = <Part extends keyof typeof typed>(part: Part) =>
    before.every((one) => structuralEquals(typed[part], one[part])) ? now[part] : typed[part];
  const [email = '', ...emails] = pick('emails');
  const [phone = '', ...phones] = pick('phones');
  return {
    id: edited.id,
    // A form gives a contact without a title one.
    title: pick('title') || edited.title,
    contact: { ...pick('address'), name: pick('name'), email, phone, more: { emails, phones } },
    notes: pick('notes'),
  };
}
