import type { PostalAddress } from '../../foundation/model/postal/postalAddresses.ts';

/** The code of a refusal whose text the user may read. It may quote what they typed, so it is never reported. */
export const ORVO_BOT_VAULT_REFUSED = 'orvo-bot-vault/refused';

/** The most characters that are sent of each. `part` is a line of an address, or another part of a contact. */
export const VAULT_LENGTHS = {
  title: 200,
  username: 320,
  password: 1000,
  site: 2048,
  notes: 500,
  part: 200,
};
export const VAULT_LOGINS_A_BATCH = 50;

/** An item of the vault as it may be shown: no password, and of a card's number only the end. */
export interface VaultCredential {
  id: string;
  title: string;
  username: string;
  notes: string;
  sites: string[];
  card?: VaultCard;
  contact?: VaultContact;
  managedBy?: 'orvo-bot-email' | 'unknown';
  createdAtMs: number;
  updatedAtMs: number;
}

export interface VaultCard {
  brand: string;
  last4: string;
  expMonth: number;
  expYear: number;
  holderName: string;
  nickname: string;
  /** A contact of the vault, or "". */
  billingAddressId: string;
  billingAddress: PostalAddress;
}

export interface VaultContact extends PostalAddress {
  name: string;
  phone: string;
  email: string;
  more?: { emails: string[]; phones: string[] };
}

export type LoginImport =
  { kind: 'imported' } | { kind: 'vault_full' } | { kind: 'refused'; message: string };
