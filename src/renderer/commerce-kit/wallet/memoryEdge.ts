import { TEST_CARDS_KEY, testCardOfToken } from '../../../foundation/model/payments/testCards.ts';
import type { Money, PaymentMethodsEdge, PrepaidEdge, PrepaidWallet } from '../../client/credits/prepaid.ts';
import { CommerceBusinessError } from '../businessError.ts';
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

/** The first is the default. */
const withDefault = (methods: PrepaidWallet['paymentMethods']) =>
  methods.map((method, position) => ({ ...method, isDefault: position === 0 }));

/** A wallet without a service, for tests and for the gallery. */
export function createMemoryEdge(start: Partial<PrepaidWallet> = {}, answers: Partial<PrepaidEdge> = {}) {
  let wallet: PrepaidWallet = { ...everyday, ...start };
  const change = (next: Partial<PrepaidWallet>) => {
    wallet = { ...wallet, ...next };
  };
  const without = (id: string) => wallet.paymentMethods.filter((one) => one.paymentMethodId !== id);
  const paymentMethods: PaymentMethodsEdge = {
    listPaymentMethods: async () => wallet.paymentMethods,
    getStripePublishableKey: async () => TEST_CARDS_KEY,
    async attachPaymentMethod({ paymentMethodId, makeDefault }) {
      if (testCardOfToken(paymentMethodId) === 'no-funds')
        throw new CommerceBusinessError('CARD_DECLINED', 'no funds', {
          retriable: true,
          declineReason: 'INSUFFICIENT_FUNDS',
        });
      const card = { paymentMethodId, paymentType: 'card', displayBrand: 'novapay', last4: '5100' };
      change({
        paymentMethods: makeDefault
          ? withDefault([{ ...card, isDefault: true }, ...wallet.paymentMethods])
          : [...wallet.paymentMethods, { ...card, isDefault: false }],
      });
      return { kind: 'attached', paymentMethodId };
    },
    async setDefaultPaymentMethod({ paymentMethodId: id }) {
      const chosen = wallet.paymentMethods.filter((one) => one.paymentMethodId === id);
      change({ paymentMethods: withDefault([...chosen, ...without(id)]) });
    },
    removePaymentMethod: async ({ paymentMethodId }) =>
      change({ paymentMethods: withDefault(without(paymentMethodId)) }),
    getPaymentMethodBillingAddress: async () => ({}),
  };
  const edge: PrepaidEdge = {
    paymentMethods,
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
