import { type SpendLimit, UNLIMITED_DOLLARS } from '../../../../foundation/model/accounts/spendLimit.ts';

/** The limit being typed. The backend knows whole dollars only. */
export interface LimitDraft {
  kind: SpendLimit['kind'];
  amount: string;
}

export const draftOf = (limit: SpendLimit): LimitDraft => ({
  kind: limit.kind,
  amount: limit.kind === 'limited' ? String(limit.dollars) : '',
});

/** Such as "75.90". */
export const hasCents = ({ amount }: LimitDraft): boolean => /^\d+[.,]\d+$/.test(amount.trim());

/** Null for an amount that can't be a limit. Nothing is rounded: it would be another limit than was typed. */
export function limitOf({ kind, amount }: LimitDraft): SpendLimit | null {
  if (kind !== 'limited') return { kind };
  const typed = amount.trim();
  const dollars = /^\d{1,7}$/.test(typed) ? Number(typed) : 0;
  return dollars >= 1 && dollars < UNLIMITED_DOLLARS ? { kind, dollars } : null;
}
