import type { HandlerContext } from '@connectrpc/connect';
import { backendHeaders } from '../../contracts/host/backendWire.ts';
import { parseTeamId } from '../../foundation/model/accounts/teamId.ts';
import {
  type AutoTopUpRule,
  QuavCommerceBearerRefusalReason as Reason,
  UsageBillingMethods,
} from '../../proto/duzaziru/v1/usage_billing_pb.js';
import { backendMethods, callerOf } from '../backend/methods.ts';
import type { CloudArea, CloudParts } from '../parts.ts';
import type { Script } from '../scripted-bot/turn.ts';
import { formFromFragment, page } from '../sign-in/loginPage.ts';
import { paymentMethodMissing } from '../usage/usageMethods.ts';
import { usageOf } from '../usage/usageRecord.ts';
import { Refused } from '../world/refused.ts';
import { cardsOf } from './cards.ts';
import type { WalletHabits } from './habits.ts';
import { createPartnerService } from './partnerService.ts';
import { balanceOf, type KeptRule, spentThisMonthOf, walletOf, type WalletRecord } from './walletRecord.ts';

const refusals = {
  'not-linked': Reason.NOT_LINKED,
  'not-configured': Reason.NOT_CONFIGURED,
  unavailable: Reason.UNAVAILABLE,
} as const;

/** What `credits` does, by its second word. */
const switches: Readonly<Record<string, [WalletHabits, string]>> = {
  '': [{}, 'Credits work normally again.'],
  pending: [{ purchases: 'pending' }, 'The bank now takes 20 seconds for a purchase.'],
  late: [{ purchases: 'late' }, 'Purchases are now charged at once, but the app hears of it too late.'],
  forbidden: [{ purchases: 'forbidden' }, 'From now on, only admins may buy credits.'],
  many: [{ purchases: 'too-many' }, 'Every purchase is now refused, as if there had been too many.'],
  page: [{ isPaidOnPage: true }, 'You have no saved card now, so you pay on a web page.'],
  partner: [
    { hasPartnersRule: true },
    'The partner now keeps the rule for your automatic top-ups. Restart the app.',
  ],
  expired: [{}, 'Your access to the wallet has just expired early.'],
  none: [{ access: 'not-linked' }, 'You have no wallet now. Restart the app.'],
};

const wireRule = (rule: KeptRule | null) =>
  rule
    ? {
        rule: {
          enabled: rule.enabled,
          thresholdCents: BigInt(rule.thresholdCents),
          topUpAmountCents: BigInt(rule.topUpAmountCents),
        },
      }
    : {};

/** Credits: the backend's settings of them, and the partner who holds the money. */
export function walletArea(parts: CloudParts): CloudArea {
  const { clock, habits } = parts;
  const partner = createPartnerService(parts);
  const walletFor = (context: HandlerContext, teamId?: number) =>
    walletOf({ account: callerOf(context), teamId }, clock.now());
  const billingFor = (context: HandlerContext, teamId?: number) => {
    const wallet = walletFor(context, teamId);
    const cards = cardsOf({ account: callerOf(context), teamId }, clock.now());
    return {
      eligible: !habits.wallet?.hasPartnersRule,
      availableCents: BigInt(balanceOf(wallet, clock.now())),
      spentThisMonthCents: BigInt(spentThisMonthOf(wallet, clock.now())),
      autoTopUp: wireRule(wallet.autoTopUp).rule,
      hasPaymentMethod: !habits.wallet?.isPaidOnPage && cards.length > 0,
    };
  };
  const limitedBy = (
    { teamId, personalScope }: { teamId?: number | undefined; personalScope: boolean },
    context: HandlerContext,
  ) => {
    if (teamId === undefined && !personalScope)
      throw new Refused('invalid', 'Name a team, or ask for the personal limit.');
    return walletFor(context, teamId);
  };
  const setRule = (wallet: WalletRecord, rule: AutoTopUpRule | undefined) => {
    wallet.autoTopUp = rule
      ? {
          enabled: rule.enabled,
          thresholdCents: Number(rule.thresholdCents),
          topUpAmountCents: Number(rule.topUpAmountCents),
        }
      : null;
    return wireRule(wallet.autoTopUp);
  };
  const credits: Script = async (turn) => {
    const [changed, said] = switches[turn.rest.trim()] ?? switches['']!;
    habits.wallet = changed;
    if (turn.rest.trim() === 'expired') partner.endPasses();
    await turn.say(said);
  };

  return {
    methods: [
      backendMethods('DashboardService', UsageBillingMethods, {
        getQuavCommerceBearerToken(_, context) {
          const access = habits.wallet?.access;
          if (access)
            return {
              result: { case: 'refusal', value: { reason: refusals[access], message: 'No wallet here.' } },
            };
          const teamId = parseTeamId(context.requestHeader.get(backendHeaders.teamId) ?? '');
          walletFor(context, teamId);
          return {
            result: { case: 'credential', value: partner.givePass({ account: callerOf(context), teamId }) },
          };
        },
        getUserPrepaidBilling: (_, context) => billingFor(context),
        getTeamPrepaidBilling: ({ teamId }, context) => billingFor(context, teamId),
        setUserPrepaidAutoTopUp: ({ rule }, context) => setRule(walletFor(context), rule),
        setTeamPrepaidAutoTopUp: ({ teamId, rule }, context) => setRule(walletFor(context, teamId), rule),
        getHardLimit: (whose, context) => limitedBy(whose, context).hardLimit,
        setHardLimit({ hardLimit, noUsageBasedAllowed, ...whose }, context) {
          const { hasPaymentMethod } = usageOf(callerOf(context), clock.now());
          if (!noUsageBasedAllowed && !hasPaymentMethod) throw paymentMethodMissing();
          const wallet = limitedBy(whose, context);
          wallet.hardLimit = { hardLimit, noUsageBasedAllowed };
          return wallet.hardLimit;
        },
      }),
    ],
    paths: partner.paths,
    scripts: { Credits: { credits } },
    pages: {
      '/credits/checkout'(posted) {
        const cents = posted && partner.payCheckout(posted.get('token') ?? '');
        if (cents)
          return page({ title: 'Paid', lead: 'Your credits are in the app. You can close this page.' });
        return posted
          ? page({ title: 'This link has expired', lead: 'Go back to Orvo Bot and try again.' })
          : page({
              title: 'Buy credits',
              lead: 'No money moves here.',
              form: formFromFragment('token', '<button>Pay</button>'),
            });
      },
      '/credits/invoice': () => page({ title: 'Invoice', lead: 'Paid. No real money has moved.' }),
      '/dashboard': () =>
        page({
          title: 'Billing',
          lead: 'You manage cards, plans and invoices here, not in the app.',
        }),
    },
  };
}
