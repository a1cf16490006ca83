import type { ArgsOf } from '../../../contracts/host/mainEdge.ts';
import type { PaymentMethod } from '../../../contracts/host/methods/vault.ts';
import type { VaultContact, VaultCredential } from '../../../contracts/host/vault.ts';
import { deriveCell } from '../../../foundation/resources/deriveCell.ts';
import { shownValue } from '../../../foundation/resources/readState.ts';
import { structuralEquals } from '../../../foundation/resources/structuralEquals.ts';
import { choice } from '../../../foundation/validate/namedValidators.ts';
import type { ModuleDeps } from '../clientModule.ts';
import { combineLifecycles } from '../lifecycle.ts';
import { createHostResource, refreshIfRead } from '../reads/hostReads.ts';
import { withLostWriteCheck } from '../reads/withLostWriteCheck.ts';
import { openWindowChannel } from '../transport/windowChannel.ts';
import {
  type CardToSave,
  type ContactToSave,
  type LoginToSave,
  mergedCard,
  mergedContact,
  mergedLogin,
} from './mergedItems.ts';
import { createVaultWrites, isSameCard, isSameContact, isSameLogin } from './vaultWrites.ts';

/** Bots and other computers add items without news of it, so a form that opens later reads again. */
const FRESH_MS = 30_000;

export interface SavedAddress {
  id: string;
  title: string;
  contact: VaultContact;
}

/** The details of a card that can be changed after it was added. */
const cardDetailsOf = (values: Readonly<Record<string, string>>) => {
  const field = (name: string) => values[name] ?? '';
  return {
    holderName: field('cc_name'),
    nickname: field('cc_nickname'),
    expiry: field('cc_exp'),
    billingAddress: {
      line1: field('billing_line1'),
      line2: field('billing_line2'),
      city: field('billing_city'),
      region: field('billing_region'),
      postalCode: field('billing_postal_code'),
      country: field('billing_country'),
    },
    billingAddressId: field('billing_address_id'),
    notes: field('cc_notes'),
  };
};

type VaultDeps = Pick<ModuleDeps, 'desktop' | 'session' | 'reports' | 'clock'>;

/** The user's own logins, cards and contacts. A secret passes through and is never kept. */
export function createVaultStore(deps: VaultDeps) {
  const { desktop, session } = deps;
  const credentials = createHostResource(deps, {
    domain: 'vault',
    operation: 'listOrvoBotVaultCredentials',
    read: () => desktop.listOrvoBotVaultCredentials(),
    freshMs: FRESH_MS,
  });
  const payment = createHostResource<PaymentMethod>(deps, {
    domain: 'vault',
    operation: 'getOrvoBotDefaultPaymentMethod',
    read: () => desktop.getOrvoBotDefaultPaymentMethod(),
    freshMs: FRESH_MS,
  });
  // An order may wait in one window while its address is corrected in another.
  const windows = openWindowChannel('vault-changes', choice('items', 'payment'), (changed) => {
    if (changed === 'items') refreshIfRead(credentials);
    refreshIfRead(payment);
  });
  const { snapshots, load } = credentials;
  const savedAddresses = deriveCell([snapshots], (): SavedAddress[] =>
    (shownValue(snapshots.get()) ?? []).flatMap(({ id, title, contact }) =>
      contact?.line1.trim() ? [{ id, title, contact }] : [],
    ),
  );

  const writes = createVaultWrites({
    session,
    list: () => desktop.listOrvoBotVaultCredentials(),
    show: credentials.ingest,
    reread() {
      windows.tell('items');
      return credentials.refresh();
    },
  });
  /**
   * `known` is what a form would have saved when it opened, and at each earlier try, which may have landed unseen.
   * Whatever is still the same in the form stays as the vault has it now.
   */
  const change = <Item extends { id: string }>(
    edited: Item,
    known: readonly Item[],
    merge: (edited: Item, known: readonly Item[], newest: VaultCredential) => Item,
    put: (item: Item) => Promise<VaultCredential>,
  ) =>
    writes.change(async () => {
      const items = known.length > 0 ? await desktop.listOrvoBotVaultCredentials() : [];
      const newest = items.find(({ id }) => id === edited.id);
      return put(newest ? merge(edited, known, newest) : edited);
    });
  /** The host refuses what was typed under another account. */
  const accountSlot = () => session.accountSlot.get() ?? '';

  return {
    ...combineLifecycles(savedAddresses, credentials, payment, windows),
    snapshots,
    /** The contacts that have a street. Empty until they are read, and when they can't be. */
    savedAddresses: savedAddresses.snapshots,
    load,
    refresh: credentials.refresh,
    /** Something was saved in another way, such as by a Bot's form. */
    noteChanged: () => refreshIfRead(credentials),
    noteReconnect() {
      void credentials.heal();
      void payment.heal();
    },

    /** An empty id adds. An empty password leaves that of a login as it is. */
    putLogin(login: LoginToSave, known: readonly LoginToSave[] = []) {
      const put = (item: LoginToSave) => desktop.putOrvoBotVaultCredential(item);
      return login.id === ''
        ? writes.add((added) => put({ ...login, id: added?.id ?? '' }), isSameLogin(login))
        : change(login, known, mergedLogin, put);
    },
    /** From the values of a card form. */
    createCard: (values: Readonly<Record<string, string>>) =>
      writes.add(
        (added) =>
          added
            ? desktop.updateOrvoBotVaultCard({ id: added.id, ...cardDetailsOf(values) })
            : desktop.createOrvoBotVaultCard({ values, accountSlot: accountSlot() }),
        isSameCard(values),
      ),
    updateCard: (card: CardToSave, known: readonly CardToSave[] = []) =>
      change(card, known, mergedCard, (item) => desktop.updateOrvoBotVaultCard(item)),
    putContact(contact: ContactToSave, known: readonly ContactToSave[] = []) {
      const put = (item: ContactToSave) => desktop.putOrvoBotVaultContact(item);
      return contact.id === ''
        ? writes.add((added) => put({ ...contact, id: added?.id ?? '' }), isSameContact(contact))
        : change(contact, known, mergedContact, put);
    },
    async remove(id: string) {
      await writes.remove(id, () => desktop.deleteOrvoBotVaultCredential({ id }));
      // It may have been what the Bot pays with.
      refreshIfRead(payment);
    },
    /** For many items at once: nothing is read again in between, so call `refresh` at the end. */
    importing: {
      /** One answer for each login, in their order. */
      createLogins: (logins: ArgsOf<'createOrvoBotVaultLogins'>['logins']) =>
        desktop.createOrvoBotVaultLogins({ logins, accountSlot: accountSlot() }),
      createCard: (values: Readonly<Record<string, string>>) =>
        desktop.createOrvoBotVaultCard({ values, accountSlot: accountSlot() }),
    },

    /** What the Bot pays with, unless it is told otherwise. */
    defaultPayment: {
      snapshots: payment.snapshots,
      load: payment.load,
      refresh: () => void payment.refresh(),
      async set(method: PaymentMethod): Promise<void> {
        const account = session.accountScope();
        try {
          await payment.write(() =>
            withLostWriteCheck(
              desktop.setOrvoBotDefaultPaymentMethod({ method }),
              () => desktop.getOrvoBotDefaultPaymentMethod(),
              (now) => structuralEquals(now, method),
              account,
            ),
          );
          windows.tell('payment');
        } catch (error) {
          // Another computer may have removed the card.
          refreshIfRead(credentials);
          throw error;
        }
      },
    },
  };
}

export type VaultStore = Omit<
  ReturnType<typeof createVaultStore>,
  'reset' | 'dispose' | 'restore' | 'noteReconnect'
>;
