import type { AutoTopUp, PrepaidWallet } from '../../client/payments/prepaid.ts';
import { moneyEqual } from '../money.ts';

export function autoTopUpRulesEqual(a: AutoTopUp | null, b: AutoTopUp | null): boolean {
  if (!a || !b) return a === b;
  const hasSameCap =
    a.monthlyCap && b.monthlyCap ? moneyEqual(a.monthlyCap, b.monthlyCap) : a.monthlyCap === b.monthlyCap;
  return (
    a.enabled === b.enabled &&
    moneyEqual(a.threshold, b.threshold) &&
    moneyEqual(a.amount, b.amount) &&
    hasSameCap
  );
}

export function walletWithAutoTopUpRule(wallet: PrepaidWallet, autoTopUp: AutoTopUp | null): PrepaidWallet {
  const { autoTopUpUnknown: _, ...known } = wallet;
  return { ...known, autoTopUp };
}
