import type { AutoTopUp, PrepaidWallet } from '../../client/credits/prepaid.ts';
import { isSameOrNone, moneyEqual } from '../money.ts';

export function autoTopUpRulesEqual(a: AutoTopUp | null, b: AutoTopUp | null): boolean {
  if (!a || !b) return a === b;
  return (
    a.enabled === b.enabled &&
    moneyEqual(a.threshold, b.threshold) &&
    moneyEqual(a.amount, b.amount) &&
    isSameOrNone(a.monthlyCap, b.monthlyCap)
  );
}

export function walletWithAutoTopUpRule(wallet: PrepaidWallet, autoTopUp: AutoTopUp | null): PrepaidWallet {
  const { autoTopUpUnknown: _, ...known } = wallet;
  return { ...known, autoTopUp };
}
