import { isOneOf } from '../../validate/records.ts';

/** Stand for cards where nobody's money moves. Each is named after what becomes of it. */
export const TEST_CARDS = ['good', 'no-funds', 'wrong-number', 'asks-owner', 'owner-refuses'] as const;
export type TestCard = (typeof TEST_CARDS)[number];

/** The card provider's key where such cards are taken, and no others. */
export const TEST_CARDS_KEY = 'test-cards';

export const tokenOfTestCard = (card: TestCard): string => `${card}/${crypto.randomUUID()}`;

export function testCardOfToken(token: string): TestCard | undefined {
  const [card] = token.split('/');
  return isOneOf(TEST_CARDS, card) ? card : undefined;
}
