import { isOneOf } from '../../validate/records.ts';

/** Test cards, with which nobody's money moves. Each is named after what becomes of it. */
export const TEST_CARDS = [
  'good',
  'no-funds',
  'wrong-number',
  'asks-owner',
  'owner-refuses',
  'asks-each-time',
  'slow-bank',
  'lost-answer',
] as const;
export type TestCard = (typeof TEST_CARDS)[number];

/** The card provider's key where only test cards are taken. */
export const TEST_CARDS_KEY = 'test-cards';

/** Test accounts of Zell Money, named in the same way. */
export const TEST_ZELL_ACCOUNTS = ['approves', 'is-linked', 'never-approves', 'no-answer'] as const;
export type TestZellAccount = (typeof TEST_ZELL_ACCOUNTS)[number];

/** An app store that takes nobody's money. */
export const TEST_STORE = 'test-store';

export const testTokenOf = (kind: TestCard | TestZellAccount | typeof TEST_STORE): string =>
  `${kind}/${crypto.randomUUID()}`;

const kindIn = (token: string): string | undefined => token.split('/')[0];

export function testCardOfToken(token: string): TestCard | undefined {
  const card = kindIn(token);
  return isOneOf(TEST_CARDS, card) ? card : undefined;
}

export function testZellAccountOfToken(token: string): TestZellAccount | undefined {
  const account = kindIn(token);
  return isOneOf(TEST_ZELL_ACCOUNTS, account) ? account : undefined;
}

export const isTestStoreProof = (token: string): boolean => kindIn(token) === TEST_STORE;

const SECRET_SEPARATOR = '.secret.';

/**
 * A secret with which the card provider asks the owner about one card. Its first part is the id of the question, and no
 * secret.
 */
export const setupSecretOf = (token: string): string =>
  `setup-${crypto.randomUUID()}${SECRET_SEPARATOR}${token}`;

/** Undefined for a secret of another form. */
export function setupIntentOf(clientSecret: string): { id: string; token: string } | undefined {
  const [id, token] = clientSecret.split(SECRET_SEPARATOR);
  return id && token ? { id, token } : undefined;
}
