import type { Money, PrepaidEdge, PrepaidWallet } from '../../client/payments/prepaid.ts';
import { moneyFromUnits } from '../money.ts';
import { WALLET_CURRENCY } from './balanceChange.ts';

const dollars = (units: number): Money => moneyFromUnits(units, WALLET_CURRENCY);

const everyday: PrepaidWallet = {
  balance: dollars(18.4),
  limits: {
    minimum: dollars(5),
    maximum: dollars(1000),
    monthlyCapMaximum: dollars(10_000),
    presets: [10, 25, 50, 100].map(dollars),
  },
  availability: { kind: 'available', topUpMethod: 'saved-payment-method' },
  autoTopUp: null,
  history: [],
  paymentMethods: [
    { paymentMethodId: 'one', paymentType: 'card', isDefault: true, displayBrand: 'novapay', last4: '4242' },
    {
      paymentMethodId: 'two',
      paymentType: 'card',
      isDefault: false,
      displayBrand: 'meridian',
      last4: '0127',
    },
  ],
  monthlyUsage: dollars(32),
  monthlySpendLimit: null,
  autoToppedUp: null,
  includedUsage: null,
  unifiedBilling: true,
};

/** A wallet without a service, for tests and for the gallery. */
export function createMemoryEdge(start: Partial<PrepaidWallet> = {}, answers: Partial<PrepaidEdge> = {}) {
  let wallet: PrepaidWallet = { ...everyday, ...start };
  const change = (next: Partial<PrepaidWallet>) => {
    wallet = { ...wallet, ...next };
  };
  const edge: PrepaidEdge = {
    getWallet: async () => wallet,
    async topUp({ amount }) {
      const unitMicros = wallet.balance.unitMicros + amount.unitMicros;
      change({ balance: { ...wallet.balance, unitMicros } });
      return { kind: 'succeeded', amount };
    },
    async setAutoTopUpRule(autoTopUp) {
      change({ autoTopUp });
      return autoTopUp;
    },
    async setMonthlySpendLimit(monthlySpendLimit) {
      change({ monthlySpendLimit });
      return monthlySpendLimit;
    },
    ...answers,
  };
  return { edge, change };
}
