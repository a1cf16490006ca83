import type { AutoTopUp, Money, PrepaidWallet } from '../../client/credits/prepaid.ts';
import { canonicalTextOfMoney, moneyFromCanonicalText } from '../money.ts';

export type TopUpField = 'amount' | 'threshold' | 'autoTopUpAmount' | 'monthlyCap';

/** All amounts are texts. */
export interface TopUpFormValues extends Record<TopUpField, string> {
  autoTopUpEnabled: boolean;
  hasMonthlyCap: boolean;
}

export type AmountIssue =
  | { code: 'AMOUNT_FORMAT' | 'CAP_BELOW_AMOUNT' | 'THRESHOLD_NOT_BELOW_AMOUNT' }
  | { code: 'BELOW_MINIMUM' | 'ABOVE_MAXIMUM'; limit: Money };
export type FieldIssues = Partial<Record<TopUpField, AmountIssue>>;

type Limits = PrepaidWallet['limits'];

const formatIssue: AmountIssue = { code: 'AMOUNT_FORMAT' };
const isAbove = (amount: Money, limit: Money) => amount.unitMicros > limit.unitMicros;

function checkAmount(amount: Money | undefined, { minimum, maximum }: Limits): AmountIssue | undefined {
  if (!amount) return formatIssue;
  if (isAbove(minimum, amount)) return { code: 'BELOW_MINIMUM', limit: minimum };
  return isAbove(amount, maximum) ? { code: 'ABOVE_MAXIMUM', limit: maximum } : undefined;
}

function checkThreshold(threshold: Money | undefined, { maximum }: Limits): AmountIssue | undefined {
  if (!threshold) return formatIssue;
  return isAbove(threshold, maximum) ? { code: 'ABOVE_MAXIMUM', limit: maximum } : undefined;
}

function checkCap(cap: Money | undefined, amount: Money | undefined, limits: Limits) {
  if (!cap) return formatIssue;
  const limit = limits.monthlyCapMaximum;
  if (isAbove(cap, limit)) return { code: 'ABOVE_MAXIMUM', limit } as const;
  return amount && isAbove(amount, cap) ? ({ code: 'CAP_BELOW_AMOUNT' } as const) : undefined;
}

/** Takes canonical texts. Without an amount nothing is bought, which is no fault. */
export function validateTopUpFields(values: TopUpFormValues, limits: Limits): FieldIssues {
  const read = (text: string) => moneyFromCanonicalText(text.trim(), limits.minimum.currencyCode);
  const topUp = read(values.autoTopUpAmount);
  const found: Partial<Record<TopUpField, AmountIssue | undefined>> = {
    ...(values.amount.trim() !== '' && { amount: checkAmount(read(values.amount), limits) }),
    ...(values.autoTopUpEnabled && {
      threshold: checkThreshold(read(values.threshold), limits),
      autoTopUpAmount: checkAmount(topUp, limits),
      ...(values.hasMonthlyCap && { monthlyCap: checkCap(read(values.monthlyCap), topUp, limits) }),
    }),
  };
  return Object.fromEntries(Object.entries(found).filter(([, issue]) => issue));
}

/** Canonical texts of what was saved, and of an amount to begin with. */
export const topUpFormValuesFrom = (rule: AutoTopUp | null, amount: Money | null): TopUpFormValues => ({
  amount: amount ? canonicalTextOfMoney(amount) : '',
  autoTopUpEnabled: rule?.enabled ?? false,
  threshold: rule ? canonicalTextOfMoney(rule.threshold) : '',
  autoTopUpAmount: rule ? canonicalTextOfMoney(rule.amount) : '',
  hasMonthlyCap: Boolean(rule?.monthlyCap),
  monthlyCap: rule?.monthlyCap ? canonicalTextOfMoney(rule.monthlyCap) : '',
});
