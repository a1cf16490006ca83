export const CARD_SECRET_OUTCOMES = [
  'copied',
  'missing',
  'invalid-name',
  'invalid-value',
  'failed',
  'box-unreachable',
  'needs-update',
] as const;

/** What came of giving a Bot one of the secrets that the user once entered on a card. */
export interface CardSecretOutcome {
  name: string;
  outcome: (typeof CARD_SECRET_OUTCOMES)[number];
}
