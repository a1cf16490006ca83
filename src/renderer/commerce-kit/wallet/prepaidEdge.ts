import { timestampMs } from '@bufbuild/protobuf/wkt';
import { createClient, type Transport } from '@connectrpc/connect';
import type {
  AutoTopUp,
  Money,
  PrepaidEdge,
  PrepaidWallet,
  TopUpOutcome,
} from '../../client/credits/prepaid.ts';
import {
  PrepaidBilling,
  TopUpMethod,
  type AutoTopupRule,
} from '../../../proto/orvo_build_billing/prepaid_pb.js';
import { CommerceBusinessError } from '../businessError.ts';
import { moneyFromUnits } from '../money.ts';
import {
  centOfMoney,
  historyRowOf,
  moneyOfCent,
  paymentMethodOf,
  topUpOutcomeOf,
  WALLET_CURRENCY,
} from './balanceChange.ts';
import { createPaymentMethodsEdge } from './paymentMethodsEdge.ts';
import { asked } from './serviceFailures.ts';

export interface ServiceEdgeOptions {
  /** Where people without a saved payment method pay. */
  inlineCheckout: 'stripe-hosted' | 'embedded' | 'stripe-elements';
}

const dollars = (units: number): Money => moneyFromUnits(units, WALLET_CURRENCY);
const limits: PrepaidWallet['limits'] = {
  minimum: dollars(5),
  maximum: dollars(1000),
  monthlyCapMaximum: dollars(10_000),
  presets: [10, 25, 50, 100].map(dollars),
};

const topUpMethods: Partial<Record<TopUpMethod, 'saved-payment-method' | 'inline-payment-method'>> = {
  [TopUpMethod.SAVED_PAYMENT_METHOD]: 'saved-payment-method',
  [TopUpMethod.INLINE_PAYMENT_METHOD]: 'inline-payment-method',
};

const ruleOf = (rule: AutoTopupRule | undefined): AutoTopUp | null =>
  rule
    ? {
        enabled: rule.enabled,
        threshold: moneyOfCent(rule.threshold),
        amount: moneyOfCent(rule.amount),
        monthlyCap: rule.monthlyCap ? moneyOfCent(rule.monthlyCap) : null,
      }
    : null;

/** The wallet's service as the kit uses it, each failure in the kit's own words. */
export function createPrepaidServiceEdge(
  transport: Transport,
  { inlineCheckout }: ServiceEdgeOptions,
): PrepaidEdge {
  const service = createClient(PrepaidBilling, transport);
  const locationOf = (returnUrl: string) => {
    switch (inlineCheckout) {
      case 'stripe-hosted':
        return { case: 'stripeHosted' as const, value: { successUrl: returnUrl } };
      case 'embedded':
        return { case: 'embedded' as const, value: { returnUrl } };
      case 'stripe-elements':
        return { case: 'stripeElements' as const, value: { returnUrl } };
    }
  };

  return {
    paymentMethods: createPaymentMethodsEdge(transport),
    async getWallet() {
      const rule = asked(service.getAutoTopupRule({})).then(
        (answer) => ({ autoTopUp: ruleOf(answer.rule) }),
        () => ({ autoTopUp: null, autoTopUpUnknown: true }),
      );
      const [balance, stats, { config }, { paymentMethods }, knownRule] = await Promise.all([
        asked(service.listPrepaidBalanceChanges({})),
        asked(service.getAutoTopupStats({})),
        asked(service.getOrvoCreditsConfig({ excludeLegacyMonthlyUsage: true })),
        asked(service.listPaymentMethods({})),
        rule,
      ]);
      const topUpMethod = topUpMethods[config?.topUpMethod ?? TopUpMethod.UNSPECIFIED];
      const included = config?.includedUsage;
      const owed = moneyOfCent(balance.total);
      return {
        // The service counts credit as a negative amount.
        balance: { ...owed, unitMicros: 0 - owed.unitMicros },
        limits,
        availability: topUpMethod ? { kind: 'available', topUpMethod } : { kind: 'unavailable' },
        ...knownRule,
        history: balance.changes.map(historyRowOf),
        paymentMethods: paymentMethods.map(paymentMethodOf),
        monthlyUsage: null,
        monthlySpendLimit: null,
        autoToppedUp: stats.amountToppedUpThisBp ? moneyOfCent(stats.amountToppedUpThisBp) : null,
        includedUsage: included
          ? {
              percentUsed: included.percentUsed,
              ...(included.resetsAt && { resetsAt: timestampMs(included.resetsAt) }),
            }
          : null,
        unifiedBilling: config?.isUnifiedBillingUser ?? false,
      };
    },
    async topUp({ amount, paymentMethodId }): Promise<TopUpOutcome> {
      const request = { amount: centOfMoney(amount), paymentMethodId };
      return topUpOutcomeOf((await asked(service.topUpOrGetExistingPendingChange(request))).change, amount);
    },
    async startInlineTopUp({ amount, returnUrl }) {
      const request = {
        amount: centOfMoney(amount),
        checkoutUiLocation: { location: locationOf(returnUrl) },
      };
      const { checkoutSessionIds } = await asked(service.topUpUsingInlinePaymentMethod(request));
      if (!checkoutSessionIds?.url)
        throw new CommerceBusinessError('UNIMPLEMENTED', 'The server gave no checkout page', {
          retriable: true,
        });
      return { kind: 'redirect', url: checkoutSessionIds.url };
    },
    async setAutoTopUpRule(rule) {
      const sent = rule && {
        enabled: rule.enabled,
        threshold: centOfMoney(rule.threshold),
        amount: centOfMoney(rule.amount),
        ...(rule.monthlyCap && { monthlyCap: centOfMoney(rule.monthlyCap) }),
      };
      await asked(service.setAutoTopupRule(sent ? { rule: sent } : {}));
      return rule;
    },
    async setMonthlySpendLimit() {
      throw new CommerceBusinessError('UNIMPLEMENTED', 'The wallet itself has no monthly limit', {
        retriable: false,
      });
    },
  };
}
