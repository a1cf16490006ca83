import {
  type HardLimitFields,
  hardLimitOf,
  spendLimitOf,
  UNLIMITED_DOLLARS,
} from '../../../foundation/model/accounts/spendLimit.ts';

export type HardLimitWrite = { kind: 'ok'; fields: HardLimitFields } | { kind: 'refused'; message: string };

const refused = (message: string): HardLimitWrite => ({ kind: 'refused', message });

/** The backend keeps whole dollars. Null is no limit, and 0 forbids any spending. */
export function hardLimitWriteFromLimitCents(cents: number | null): HardLimitWrite {
  if (cents === null) return { kind: 'ok', fields: hardLimitOf({ kind: 'unlimited' }) };
  if (cents === 0) return { kind: 'ok', fields: hardLimitOf({ kind: 'none' }) };
  const dollars = cents / 100;
  if (dollars < 0) return refused("The limit can't be negative");
  if (dollars >= UNLIMITED_DOLLARS) return refused('The limit is too large');
  if (!Number.isInteger(dollars)) return refused('The limit must be a whole number of dollars');
  return { kind: 'ok', fields: hardLimitOf({ kind: 'limited', dollars }) };
}

export function limitCentsFromHardLimit(fields: HardLimitFields): number | null {
  const limit = spendLimitOf(fields);
  return limit.kind === 'limited' ? limit.dollars * 100 : limit.kind === 'none' ? 0 : null;
}
