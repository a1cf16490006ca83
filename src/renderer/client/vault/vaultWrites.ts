import type { VaultCredential } from '../../../contracts/host/vault.ts';
import { cardDigitsOf, formatExpiry } from '../../../foundation/model/payments/paymentCard.ts';
import type { ClientSession } from '../clientModule.ts';

interface VaultWritesDeps {
  session: Pick<ClientSession, 'accountScope'>;
  reread(): Promise<void>;
  /** The items as they were last read. */
  latest(): readonly VaultCredential[] | undefined;
}

type ItemTest = (item: VaultCredential) => boolean;

/**
 * Changes to one vault. Each reads the list again, failed or not, since a write whose answer was lost may have landed.
 * The list then says so, and another try neither adds a second item nor removes one that is gone.
 */
export function createVaultWrites({ session, reread, latest }: VaultWritesDeps) {
  async function run<Result>(write: () => Promise<Result>, landed: () => Result | undefined) {
    const account = session.accountScope();
    try {
      const result = await write();
      if (!account.aborted) await reread();
      return result;
    } catch (error) {
      if (account.aborted) throw error;
      await reread();
      const found = landed();
      if (found === undefined) throw error;
      return found;
    }
  }
  return {
    /** Without an id it adds, and `isSame` knows the new item again. */
    put(id: string, write: () => Promise<VaultCredential>, isSame?: ItemTest): Promise<VaultCredential> {
      const before = latest();
      const isNew: ItemTest = (item) => before?.every((other) => other.id !== item.id) === true;
      return run(write, () =>
        id === '' && isSame ? latest()?.find((item) => isNew(item) && isSame(item)) : undefined,
      );
    },
    remove: (id: string, write: () => Promise<unknown>): Promise<unknown> =>
      run(write, () => latest()?.every((item) => item.id !== id) || undefined),
  };
}

export const isSameLogin =
  ({ title, username }: Pick<VaultCredential, 'title' | 'username'>): ItemTest =>
  (item) =>
    !item.card && !item.contact && item.title === title && item.username === username;

export const isSameCard =
  ({ cc_number = '', cc_exp }: Readonly<Record<string, string>>): ItemTest =>
  ({ card }) =>
    card?.last4 === cardDigitsOf(cc_number).slice(-4) &&
    formatExpiry({ month: card.expMonth, year: card.expYear }) === cc_exp;
