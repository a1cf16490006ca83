import { type SpendLimit, UNLIMITED_DOLLARS } from '../../../../foundation/model/accounts/spendLimit.ts';
import { canonicalOfForeign, isAmountText } from '../../../../foundation/model/payments/amountText.ts';
import { localeNumberSymbols } from '../../../../foundation/model/payments/localeNumbers.ts';

/** The limit being typed. The backend knows whole dollars only. */
export interface LimitDraft {
  kind: SpendLimit['kind'];
  amount: string;
}

/** Why an amount can't be a limit. */
export type LimitIssue = 'too-small' | 'too-large' | 'not-whole';

export const draftOf = (limit: SpendLimit): LimitDraft => ({
  kind: limit.kind,
  amount: limit.kind === 'limited' ? String(limit.dollars) : '',
});

/** Nothing is rounded: it would be another limit than was typed. */
export function limitOf({ kind, amount }: LimitDraft, locale: string): SpendLimit | LimitIssue {
  if (kind !== 'limited') return { kind };
  const typed = amount.replaceAll(/[\s$]/g, '');
  const symbols = localeNumberSymbols(locale);
  if (!isAmountText(typed, symbols)) return 'too-small';
  const [whole, cents = ''] = canonicalOfForeign(typed, symbols).split('.');
  const dollars = Number(whole);
  if (dollars >= UNLIMITED_DOLLARS) return 'too-large';
  if (!/^0{0,2}$/.test(cents)) return 'not-whole';
  return dollars < 1 ? 'too-small' : { kind, dollars };
}
