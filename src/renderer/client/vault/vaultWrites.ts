import {
  ORVO_BOT_VAULT_REFUSED,
  type VaultContact,
  type VaultCredential,
} from '../../../contracts/host/vault.ts';
import { cardDigitsOf, formatExpiry } from '../../../foundation/model/payments/paymentCard.ts';
import { ClientError } from '../../../foundation/resources/clientFailure.ts';
import type { ClientSession } from '../clientModule.ts';
import { withLostWriteCheck } from '../reads/withLostWriteCheck.ts';

interface VaultWritesDeps {
  session: Pick<ClientSession, 'accountScope'>;
  list(): Promise<VaultCredential[]>;
  /** Takes in what the vault holds after an item was added. */
  show(items: VaultCredential[]): void;
  /** Shows the list as it is after a write. */
  reread(): Promise<void>;
}

type ItemTest = (item: VaultCredential) => boolean;

const isRefusal = (error: unknown) =>
  error instanceof ClientError && error.failure.code === ORVO_BOT_VAULT_REFUSED;

/** If no answer comes, it writes once more, which does no harm. No list could tell whether a password was saved. */
const writeTwice = (write: () => Promise<VaultCredential>) =>
  write().catch((error: unknown) => {
    if (isRefusal(error)) throw error;
    return write();
  });

export type VaultWrites = ReturnType<typeof createVaultWrites>;

/** Changes to one vault. One whose answer was lost may have landed, and is then no failure. */
export function createVaultWrites({ session, list, show, reread }: VaultWritesDeps) {
  /** What the vault held before an addition that may have landed unseen. */
  let unseen: { before: readonly VaultCredential[]; account: AbortSignal } | null = null;

  async function run<Result>(write: (account: AbortSignal) => Promise<Result>): Promise<Result> {
    const result = await write(session.accountScope()).catch((error: unknown) => {
      // Not awaited: the form stays disabled until it hears of the failure, and on a line that hangs, another read
      // would take long.
      void reread();
      throw error;
    });
    await reread();
    return result;
  }
  return {
    /**
     * `isSame` recognises the new item. `write` gets the item that an earlier try has added after all, and then changes
     * it instead of adding another.
     */
    add: (write: (added?: VaultCredential) => Promise<VaultCredential>, isSame: ItemTest) =>
      run(async (account) => {
        // Read anew: an item that another computer has added isn't this one, and may have another password.
        const now = await list();
        const before = unseen?.account === account ? unseen.before : now;
        const findAdded = (items: readonly VaultCredential[]) =>
          items.find((item) => isSame(item) && before.every(({ id }) => id !== item.id));
        const earlier = findAdded(now);
        try {
          const added = earlier
            ? await writeTwice(() => write(earlier))
            : await withLostWriteCheck<VaultCredential | undefined>(
                write(),
                async () => findAdded(await list()),
                (found) => found !== undefined,
                account,
              );
          unseen = null;
          // A user who adds a card to pay with it has to find it there, even if the vault can't be read again.
          show([...now.filter(({ id }) => id !== added!.id), added!]);
          return added!;
        } catch (error) {
          if (!isRefusal(error)) unseen = { before, account };
          throw error;
        }
      }),
    change: (write: () => Promise<VaultCredential>): Promise<VaultCredential> => run(() => writeTwice(write)),
    remove: (id: string, write: () => Promise<unknown>): Promise<unknown> =>
      run((account) =>
        withLostWriteCheck<VaultCredential[]>(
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
