import type { WeeklyUsage } from '../../../contracts/host/usage.ts';
import type { Texts } from '../../../foundation/messages/texts.ts';
import { SPENDING_DASHBOARD_URL } from '../../../foundation/model/accounts/usageAction.ts';
import { isUsedUp } from '../../../foundation/model/accounts/usedPercent.ts';
import { text } from './messages.ts';
import type { Tray, TrayAction } from './tray.ts';
import { type TrayCta, trayCtas } from './trayActions.ts';

export type LimitMessage =
  { kind: 'limit'; title: string; detail: string } | { kind: 'weekly-pool'; nextResetMs: number };

export interface UsageLimitCard {
  isUnified: boolean;
  message: LimitMessage;
  offersIncreaseLimits: boolean;
  ctas: readonly TrayCta[];
  offersPlanChange?: boolean;
}

/** A reset of the weekly pool that the user has saved up. */
export interface BankedReset {
  canRedeem: boolean;
  actionLabel: string;
  isPending: boolean;
  notice: string | null;
  readyText: string | null;
}

export type UsageReading = Pick<
  WeeklyUsage,
  'percentUsed' | 'nextResetMs' | 'hasNonZeroIncludedLimit' | 'isTeamSeat'
>;

const raisesLimits = (action: TrayAction) =>
  action.kind === 'open-url' && action.url === SPENDING_DASHBOARD_URL;

export function usageLimitCard(
  texts: Texts,
  tray: Tray,
  usage: UsageReading | null,
  account: { isUnifiedBillingEligible: boolean },
): UsageLimitCard {
  const ctas = trayCtas(texts, tray);
  const limit: LimitMessage = { kind: 'limit', title: texts.say(text.limitReached), detail: tray.detail };
  if (account.isUnifiedBillingEligible || tray.unifiedMoreUsage === true)
    return { isUnified: true, message: limit, offersIncreaseLimits: false, ctas };

  const pool = tray.usageLimitKind !== 'mivren' && usage?.hasNonZeroIncludedLimit ? usage : null;
  // With some of the pool left, it was another limit that stopped the turn.
  const nextResetMs = pool && isUsedUp(pool.percentUsed) ? pool.nextResetMs : null;
  return {
    isUnified: false,
    message: nextResetMs === null ? limit : { kind: 'weekly-pool', nextResetMs },
    // A team seat has what its team pays for, so it isn't offered more.
    offersIncreaseLimits:
      pool !== null &&
      !pool.isTeamSeat &&
      tray.unifiedMoreUsage === undefined &&
      !tray.actions?.some(raisesLimits),
    ctas,
  };
}

const isOfPlan = ({ kind }: TrayCta) => kind === 'buy-credits' || kind === 'upgrade-cta';
const isBuyCredits = ({ kind }: TrayCta) => kind === 'buy-credits';
const isUpgrade = (offer: TrayCta) => offer.kind === 'upgrade-cta' && offer.cta.kind === 'upgrade';

/** Beside a reset that costs nothing, one way to pay is enough. */
export function bankedResetCtas(
  { ctas, offersPlanChange }: Pick<UsageLimitCard, 'ctas' | 'offersPlanChange'>,
  bankedReset: Pick<BankedReset, 'canRedeem'> | null,
): { shown: readonly TrayCta[]; dropsBuyCredits: boolean; keptUpgrade: boolean } {
  if (!bankedReset?.canRedeem) return { shown: ctas, dropsBuyCredits: false, keptUpgrade: false };
  const plans = ctas.filter((offer) => isOfPlan(offer) && !(offersPlanChange && isBuyCredits(offer)));
  const kept =
    plans.find((offer) => offer.isPrimary && isUpgrade(offer)) ??
    plans.find(isBuyCredits) ??
    plans.find(isUpgrade) ??
    plans.find(({ isPrimary }) => isPrimary) ??
    plans.at(-1);
  const shown = ctas.filter((offer) => offer === kept || !isOfPlan(offer));
  return {
    shown,
    dropsBuyCredits: ctas.some(isBuyCredits) && !shown.some(isBuyCredits),
    keptUpgrade: kept !== undefined && isUpgrade(kept),
  };
}
