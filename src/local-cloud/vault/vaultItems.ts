import { randomUUID } from 'node:crypto';
import {
  VAULT_LENGTHS as LONGEST,
  type VaultCard,
  type VaultContact,
  type VaultCredential,
} from '../../contracts/host/vault.ts';
import {
  brandOf,
  cardDigitsOf,
  isCardNumber,
  isSecurityCodeFor,
  parseExpiry,
} from '../../foundation/model/payments/paymentCard.ts';
import type { CloudParts } from '../parts.ts';
import { type CloudAccount, nameOf } from '../world/accounts.ts';
import { Refused } from '../world/refused.ts';

/** A password, a card's number and its code are checked and dropped: no item has a place for them. */
export interface VaultItem extends VaultCredential {
  /** The team Bot whose vault holds it; "" for the user's own. */
  agentId: string;
  contact?: SavedContact;
}

interface SavedContact extends VaultContact {
  /** Where goods go unless a Bot is told otherwise. */
  defaultShipping?: boolean;
}

export interface NewLogin {
  title: string;
  username: string;
  notes: string;
  sites: string[];
  password: string;
}

export class VaultFull extends Refused {
  constructor() {
    super('conflict', 'Your vault is full. Remove an item to add another.');
  }
}

const EVERYDAY_ADDRESSES = {
  Home: {
    line1: '48 Juniper Lane',
    line2: 'Apt 3',
    city: 'Brooklyn',
    region: 'NY',
    postalCode: '11201',
    country: 'US',
  },
  Studio: {
    line1: '12 Wren Mews',
    line2: '',
    city: 'London',
    region: '',
    postalCode: 'N1 9GU',
    country: 'GB',
  },
};

function requireThat(holds: boolean, refusal: string): asserts holds {
  if (!holds) throw new Refused('invalid', refusal);
}

function requireExpiry(text: string): Pick<VaultCard, 'expMonth' | 'expYear'> {
  const expiry = parseExpiry(text);
  requireThat(expiry !== undefined, 'Enter the expiry as MM/YY.');
  return { expMonth: expiry.month, expYear: expiry.year };
}

/** All that the user has saved, also for their Bots. */
export const savedItemsOf = (account: CloudAccount): VaultItem[] =>
  account.keep<VaultItem[]>('vault', () => []);

const newItem = (fields: Partial<VaultItem>, nowMs: number): VaultItem => ({
  id: randomUUID(),
  agentId: '',
  title: '',
  username: '',
  notes: '',
  sites: [],
  createdAtMs: nowMs,
  updatedAtMs: nowMs,
  ...fields,
});

/** Two addresses, and a card that is billed to the first. */
export function saveEverydayItems(account: CloudAccount, nowMs: number): void {
  const [name, { email }] = [nameOf(account.identity), account.identity];
  const addresses = Object.entries(EVERYDAY_ADDRESSES).map(([title, address]) =>
    newItem(
      { title, contact: { ...address, name, phone: '', email, defaultShipping: title === 'Home' } },
      nowMs,
    ),
  );
  const card: VaultCard = {
    brand: 'visa',
    last4: '4242',
    expMonth: 4,
    expYear: new Date(nowMs).getUTCFullYear() + 3,
    holderName: name,
    nickname: '',
    billingAddressId: addresses[0]?.id ?? '',
    billingAddress: EVERYDAY_ADDRESSES.Home,
  };
  savedItemsOf(account).push(...addresses, newItem({ title: titleOfCard(card), card }, nowMs));
}

const titleOfCard = ({ last4 }: VaultCard) => `Card ending in ${last4}`;

/** A user's own vault, or with `agentId` that of one of their Bots. */
export function vaultOf(
  account: CloudAccount,
  { clock, habits }: Pick<CloudParts, 'clock' | 'habits'>,
  agentId = '',
) {
  const items = savedItemsOf(account);
  const list = () => items.filter((item) => item.agentId === agentId);

  function require(id: string, kind?: 'login' | 'card' | 'contact'): VaultItem {
    const item = list().find((one) => one.id === id);
    if (!item || (kind && kind !== kindOf(item)))
      throw new Refused('not-found', 'That item is no longer in the vault.');
    return item;
  }
  function add(fields: Partial<VaultItem>): VaultItem {
    if (habits.isVaultFull) throw new VaultFull();
    const item = newItem({ agentId, ...fields }, clock.now());
    items.push(item);
    return item;
  }
  const change = (item: VaultItem, fields: Partial<VaultItem>) =>
    Object.assign(item, fields, { updatedAtMs: clock.now() });

  return {
    list,
    require,
    remove: (id: string) => void items.splice(items.indexOf(require(id)), 1),

    /** An empty id adds. A login that is there keeps its password when none is given. */
    putLogin(id: string, { title, username, notes, sites, password }: NewLogin): VaultItem {
      requireThat(title !== 'refuse', 'The vault didn’t take this login.');
      requireThat(
        title.trim() !== '' && (id !== '' || password !== ''),
        'A login needs a title and a password.',
      );
      requireThat(
        title.length <= LONGEST.title &&
          username.length <= LONGEST.username &&
          password.length <= LONGEST.password &&
          sites.every((site) => site.length <= LONGEST.site),
        'A part of this login is too long.',
      );
      const login = { title, username, notes, sites };
      return id === '' ? add(login) : change(require(id, 'login'), login);
    },

    addSite(id: string, site: string): void {
      const login = require(id, 'login');
      change(login, { sites: [...new Set([...login.sites, site])] });
    },

    /** Bots use this login to sign up at sites in the user's name. The inbox's own page manages it. */
    keepInboxLogin(email: string): void {
      const login = { title: 'Bot’s email', username: email, managedBy: 'orvo-bot-email' as const };
      items.push(newItem({ agentId, ...login }, clock.now()));
    },

    /** The first contact is where goods go. Changes to a contact are taken as they are given. */
    putContact(id: string, fields: { title: string; contact: SavedContact; notes?: string }): VaultItem {
      if (id !== '') return change(require(id, 'contact'), fields);
      const defaultShipping = !list().some(({ contact }) => contact?.defaultShipping);
      return add({ ...fields, contact: { ...fields.contact, defaultShipping } });
    },

    /** Saves a card from the values of a card form. */
    addCard(values: Readonly<Record<string, string>>): VaultItem {
      const field = (name: string) => values[name]?.trim() ?? '';
      const digits = cardDigitsOf(field('cc_number'));
      requireThat(isCardNumber(digits), 'That isn’t a card number.');
      requireThat(
        field('cc_csc') === '' || isSecurityCodeFor(digits, field('cc_csc')),
        'That isn’t this card’s security code.',
      );
      requireThat(field('cc_notes').length <= LONGEST.notes, 'The hints are too long.');
      const card: VaultCard = {
        brand: brandOf(digits)?.brand ?? '',
        last4: digits.slice(-4),
        ...requireExpiry(field('cc_exp')),
        holderName: field('cc_name'),
        nickname: field('cc_nickname'),
        billingAddressId: field('billing_address_id'),
        billingAddress: {
          line1: field('billing_line1'),
          line2: field('billing_line2'),
          city: field('billing_city'),
          region: field('billing_region'),
          postalCode: field('billing_postal_code'),
          country: field('billing_country'),
        },
      };
      return add({ title: titleOfCard(card), notes: field('cc_notes'), card });
    },

    updateCard(
      id: string,
      { expiry, notes, ...fields }: Partial<VaultCard> & { expiry: string; notes?: string },
    ): VaultItem {
      const item = require(id, 'card');
      const card = item.card && { ...item.card, ...fields, ...requireExpiry(expiry) };
      return change(item, { card, notes: notes ?? item.notes });
    },
  };
}

export const kindOf = ({ card, contact }: VaultItem) => (card && 'card') || (contact && 'contact') || 'login';
