import type { CloudArea, CloudParts } from '../parts.ts';
import { type Script, ScriptedFailure } from '../scripted-bot/turn.ts';
import { formFromFragment, page } from '../sign-in/loginPage.ts';
import { addUse, balanceOf, walletOf } from '../wallet/walletRecord.ts';
import type { CloudAccount } from '../world/accounts.ts';
import { teamsOf } from '../world/teams.ts';
import { spendLimitOf } from '../../foundation/model/accounts/spendLimit.ts';
import { isOneOf } from '../../foundation/validate/records.ts';
import { usageMethods } from './usageMethods.ts';
import { setUsageShape, USAGE_SHAPES, usageOf } from './usageRecord.ts';

/** How much of the plan is used, and what the account pays beyond it. */
export function usageArea(parts: CloudParts): CloudArea {
  const { clock, accounts } = parts;

  /** A turn ends at the limit only when nothing is left to pay for it: neither the user's credits nor a team's. */
  const spendTheRest = (account: CloudAccount, nowMs: number) => {
    const record = usageOf(account, nowMs);
    for (const teamId of [undefined, ...teamsOf(account).all.map(({ id }) => id)]) {
      const wallet = walletOf({ account, teamId }, nowMs);
      const cents = balanceOf(wallet, nowMs);
      if (cents > 0) addUse(wallet, { cents, nowMs });
    }
    const limit = spendLimitOf(walletOf({ account }, nowMs).hardLimit);
    if (limit.kind === 'limited') record.onDemandCents = Math.max(record.onDemandCents, limit.dollars * 100);
  };

  /** `usage 92`, `usage on-demand`, `usage unpaid` */
  const usage: Script = async ({ account, rest, say, wait }) => {
    const word = rest.trim();
    const nowMs = clock.now();
    const record = usageOf(account, nowMs);
    if (isOneOf(USAGE_SHAPES, word)) {
      setUsageShape(account, word, nowMs);
      record.hasPaymentMethod = true;
      if (word === 'on-demand' || word === 'unify')
        walletOf({ account }, nowMs).hardLimit = { hardLimit: 50, noUsageBasedAllowed: false };
      return say(`You now have the usage settings of a “${word}” account.`);
    }
    if (word === 'unpaid') {
      setUsageShape(account, 'on-demand', nowMs);
      record.hasPaymentMethod = false;
      walletOf({ account }, nowMs).hardLimit = { hardLimit: 0, noUsageBasedAllowed: true };
      return say('More usage would be billed, but you have no payment method yet.');
    }
    const percent = Number.parseFloat(word);
    if (!(percent >= 0)) return say('Tell me what percentage you’ve used, such as `usage 92`.');
    record.percent = percent;
    if (percent < 100) return say(`Your usage this week is now at ${percent}%.`);
    spendTheRest(account, nowMs);
    // Long enough for the turn to be seen running.
    await wait(300);
    throw new ScriptedFailure('usage_limit', 'This week’s usage is spent.');
  };

  return {
    methods: [usageMethods(parts)],
    scripts: { Usage: { usage } },
    gates: { tamb_on_demand_settings: true, tamb_usage_review: true },
    pages: {
      '/usage/payment-method'(posted) {
        const account = posted && accounts.ofAuthId(posted.get('token') ?? '');
        if (account) usageOf(account, clock.now()).hasPaymentMethod = true;
        return account
          ? page({ title: 'Saved', lead: 'You can close this page, and set your limit in the app.' })
          : page({
              title: 'Add a payment method',
              lead: 'No real money moves here, so there is nothing to type.',
              form: formFromFragment('token', '<button>Use a sample card</button>'),
            });
      },
    },
  };
}
