/** What may be spent in a month beyond what the plan includes. */
export type SpendLimit = { kind: 'none' | 'unlimited' } | { kind: 'limited'; dollars: number };

/** The limit's fields as the backend keeps them. */
export interface HardLimitFields {
  /** Whole dollars. */
  hardLimit: number;
  noUsageBasedAllowed: boolean;
}

/** The backend has no word for "unlimited". From here on, a limit counts as none. */
export const UNLIMITED_DOLLARS = 1_000_000;

export function spendLimitOf({ hardLimit, noUsageBasedAllowed }: HardLimitFields): SpendLimit {
  if (noUsageBasedAllowed || hardLimit <= 0) return { kind: 'none' };
  return hardLimit >= UNLIMITED_DOLLARS ? { kind: 'unlimited' } : { kind: 'limited', dollars: hardLimit };
}

export const hardLimitOf = (limit: SpendLimit): HardLimitFields => ({
  hardLimit: limit.kind === 'limited' ? limit.dollars : limit.kind === 'unlimited' ? UNLIMITED_DOLLARS : 0,
  noUsageBasedAllowed: limit.kind === 'none',
});
