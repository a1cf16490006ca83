import {
  ORVO_BOT_VAULT_REFUSED,
  type VaultContact,
  type VaultCredential,
} from '../../../contracts/host/vault.ts';
import { cardDigitsOf, formatExpiry } from '../../../foundation/model/payments/paymentCard.ts';
import { ClientError } from '../../../foundation/resources/clientFailure.ts';
import type { ClientSession } from '../clientModule.ts';
import { orAsListed } from '../reads/orAsListed.ts';

interface VaultWritesDeps {
  session: Pick<ClientSession, 'accountScope'>;
  list(): Promise<VaultCredential[]>;
  /** Shows the list as it is after a write. */
  reread(): Promise<void>;
}

type ItemTest = (item: VaultCredential) => boolean;

const isRefusal = (error: unknown) =>
  error instanceof ClientError && error.failure.code === ORVO_BOT_VAULT_REFUSED;

/** Changes to one vault. One whose answer was lost may have landed, and is then no failure. */
export function createVaultWrites({ session, list, reread }: VaultWritesDeps) {
  async function run<Result>(write: (account: AbortSignal) => Promise<Result>): Promise<Result> {
    const account = session.accountScope();
    try {
      return await write(account);
    } finally {
      if (!account.aborted) await reread();
    }
  }
  return {
    /** `isSame` knows the new item again. */
    add: (write: () => Promise<VaultCredential>, isSame: ItemTest): Promise<VaultCredential> =>
      run(async (account) => {
        // Read anew: an item that another computer has added isn't this one, and may have another password.
        const before = await list().catch(() => null);
        account.throwIfAborted();
        const isNew: ItemTest = (item) => before?.every((other) => other.id !== item.id) === true;
        const [added] = await orAsListed(
          write().then((item) => [item]),
          async () => (await list()).filter((item) => isNew(item) && isSame(item)),
          (found) => found.length > 0,
          account,
        );
        return added!;
      }),
    /** Without an answer it writes once more, which does no harm: no list tells which password an item has. */
    change: (write: () => Promise<VaultCredential>): Promise<VaultCredential> =>
      run((account) =>
        write().catch((error: unknown) => {
          if (account.aborted || isRefusal(error)) throw error;
          return write();
        }),
      ),
    remove: (id: string, write: () => Promise<unknown>): Promise<unknown> =>
      run((account) =>
        orAsListed<VaultCredential[]>(
          write().then(() => []),
          list,
          (now) => now.every((item) => item.id !== id),
          account,
        ),
      ),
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

export const isSameContact =
  ({ title, contact }: Pick<VaultCredential, 'title'> & { contact: Pick<VaultContact, 'line1'> }): ItemTest =>
  (item) =>
    item.title === title && item.contact?.line1 === contact.line1;
