import { formatMoneyText } from '../../../../card-formats/money/moneyText.ts';
import type { Money, PrepaidWallet } from '../../../client/credits/prepaid.ts';
import { barOf } from './meters.ts';

export interface CreditsBalance {
  kind: 'balance';
  balanceLabel: string;
  balanceMicros: number;
  autoTopUp: { amountLabel: string; thresholdLabel: string } | null;
  /** There may be a rule that couldn't be read. */
  isAutoTopUpUnknown: boolean;
  /** What of the credits may be spent in a month. Null for a wallet that doesn't say. */
  monthly: {
    usedLabel: string;
    limitLabel: string | null;
    barPercent: number | null;
    isSpent: boolean;
  } | null;
}

/** `enable`: nobody has ever paid anything in. */
export type CreditsModel = { kind: 'enable' } | CreditsBalance;

/** Whatever is left of the credits then waits for the next month. */
export const isMonthlyLimitReached = ({ monthlyUsage, monthlySpendLimit }: PrepaidWallet): boolean =>
  monthlySpendLimit !== null && (monthlyUsage?.unitMicros ?? 0) >= monthlySpendLimit.unitMicros;

export const noCredits: CreditsModel = { kind: 'enable' };

export const moneyLabel = ({ currencyCode, unitMicros }: Money, locale: string): string =>
  formatMoneyText({ currency: currencyCode, amount: unitMicros / 1_000_000 }, locale, {
    trailingZeros: 'stripIfInteger',
  });

export function creditsOf(wallet: PrepaidWallet, locale: string): CreditsModel {
  const { balance, history, autoTopUp, autoTopUpUnknown = false, monthlyUsage, monthlySpendLimit } = wallet;
  const rule = autoTopUp?.enabled ? autoTopUp : null;
  if (balance.unitMicros === 0 && history.length === 0 && !rule && !autoTopUpUnknown) return noCredits;
  const label = (money: Money) => moneyLabel(money, locale);
  return {
    kind: 'balance',
    balanceLabel: label(balance),
    balanceMicros: balance.unitMicros,
    autoTopUp: rule && { amountLabel: label(rule.amount), thresholdLabel: label(rule.threshold) },
    isAutoTopUpUnknown: autoTopUpUnknown,
    monthly: monthlyUsage && {
      usedLabel: label(monthlyUsage),
      limitLabel: monthlySpendLimit && label(monthlySpendLimit),
      barPercent:
        monthlySpendLimit && monthlySpendLimit.unitMicros > 0
          ? barOf((monthlyUsage.unitMicros / monthlySpendLimit.unitMicros) * 100)
          : null,
      isSpent: isMonthlyLimitReached(wallet),
    },
  };
}
