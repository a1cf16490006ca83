import type { ArgsOf } from '../../../contracts/host/mainEdge.ts';
import type { VaultContact, VaultCredential } from '../../../contracts/host/vault.ts';
import { structuralEquals } from '../../../foundation/resources/structuralEquals.ts';

type ContactToSave = ArgsOf<'putOrvoBotVaultContact'>;

/** An address is one part: a street of one computer and a town of another would be nobody's. */
function partsOf({
  title,
  notes,
  contact,
}: Pick<VaultCredential, 'title' | 'notes'> & { contact: VaultContact }) {
  const { name, email, phone, more, ...address } = contact;
  const emails = [email, ...(more?.emails ?? [])];
  const phones = [phone, ...(more?.phones ?? [])];
  return { title, notes, name, address, emails, phones };
}

/**
 * A contact is saved as a whole. What the user has left as the `known` items have it is taken from the `newest`, since
 * another computer may have changed it.
 */
export function mergedContact(
  edited: ContactToSave,
  { known, newest }: Record<'known' | 'newest', readonly VaultCredential[]>,
): ContactToSave {
  const partsIn = (items: readonly VaultCredential[]) => {
    const item = items.find(({ id }) => id === edited.id);
    return item?.contact && partsOf({ ...item, contact: item.contact });
  };
  const [before, now] = [partsIn(known), partsIn(newest)];
  if (!before || !now) return edited;
  const typed = partsOf({ ...edited, notes: edited.notes ?? before.notes });
  const pick = <Part extends keyof typeof typed>(part: Part) =>
    structuralEquals(typed[part], before[part]) ? now[part] : typed[part];
  const [email = '', ...emails] = pick('emails');
  const [phone = '', ...phones] = pick('phones');
  return {
    id: edited.id,
    title: pick('title'),
    contact: { ...pick('address'), name: pick('name'), email, phone, more: { emails, phones } },
    notes: pick('notes'),
  };
}
