import type { Texts } from '../../../../foundation/messages/texts.ts';
import { shownValue } from '../../../../foundation/resources/readState.ts';
import { creditsOf, isMonthlyLimitReached, moneyLabel } from './credits.ts';
import { text } from '../messages.ts';
import type { AdditionalUsageBlock } from './blocks.ts';
import {
  areCreditsRefused,
  canEnableOnDemand,
  canManageOnDemand,
  paysWithCredits,
  type UsageFacts,
} from './facts.ts';
import { onDemandMeter } from './meters.ts';

type AdditionalFacts = Pick<
  UsageFacts,
  'summary' | 'nowMs' | 'onDemandGateOn' | 'credits' | 'spendingDashboardUrl'
>;

export function additionalUsageBlock(texts: Texts, facts: AdditionalFacts): AdditionalUsageBlock | null {
  const { summary, nowMs, credits, spendingDashboardUrl } = facts;
  if (paysWithCredits(summary)) return areCreditsRefused(credits) ? null : { kind: 'credits' };
  const meter = summary.onDemand && onDemandMeter(texts, summary.onDemand, nowMs);
  if (summary.spendLimit) return { kind: 'on-demand-editor', spendLimit: summary.spendLimit, meter };
  if (canManageOnDemand(facts) && canEnableOnDemand(summary))
    return {
      kind: 'on-demand-enable',
      dashboardUrl: spendingDashboardUrl,
      description: texts.say(text.billedThroughMivren),
    };
  return meter && { kind: 'on-demand-meter', meter };
}

/** What a full weekly meter says about going on. */
export function keepGoingHint(
  texts: Texts,
  { summary, credits }: Pick<UsageFacts, 'summary' | 'credits'>,
  block: AdditionalUsageBlock | null,
): string | null {
  const usedCents = summary.onDemand?.usedCents ?? 0;
  switch (block?.kind) {
    case 'credits':
      return creditsHint(texts, credits);
    case 'on-demand-editor': {
      const { spendLimit } = block;
      if (spendLimit.kind === 'none') return null;
      return onDemandHint(texts, usedCents, spendLimit.kind === 'limited' ? spendLimit.dollars * 100 : null);
    }
    case 'on-demand-meter':
      return onDemandHint(texts, usedCents, summary.onDemand?.limitCents ?? null);
    default:
      return null;
  }
}

function creditsHint({ say, locale }: Texts, credits: UsageFacts['credits']): string | null {
  const wallet = shownValue(credits);
  // Nobody knows whether there are any credits.
  if (!wallet && (credits.status === 'loading' || credits.status === 'failed')) return null;
  if (!wallet || wallet.balance.unitMicros <= 0 || creditsOf(wallet, locale).kind === 'enable')
    return say(text.turnOnCredits);
  if (isMonthlyLimitReached(wallet)) return say(text.limitUsedToo);
  return say(text.goesOnOnCredits, { balance: moneyLabel(wallet.balance, locale) });
}

const onDemandHint = ({ say }: Texts, usedCents: number, limitCents: number | null): string =>
  say(limitCents !== null && usedCents >= limitCents ? text.limitUsedToo : text.goesOnBelow);
