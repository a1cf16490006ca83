import { use, useEffect, useEffectEvent, useRef } from 'react';
import type { Texts } from '../../../foundation/messages/texts.ts';
import { PLANS_URL, SPENDING_DASHBOARD_URL } from '../../../foundation/model/accounts/usageAction.ts';
import { isUsedUp } from '../../../foundation/model/accounts/usedPercent.ts';
import { shownValue } from '../../../foundation/resources/readState.ts';
import { useLinkOpener } from '../../client/links/linkOpener.ts';
import { useShowToast } from '../../client/notices/Toasts.tsx';
import { useClient } from '../../client/useClient.tsx';
import { useDashboardActionInvoker } from '../../client/usage/dashboardActions.ts';
import { ReferralOpenerContext, ResetLimitsOpenerContext } from '../../client/usage/openers.ts';
import { type ResetsControl, useBankedResets } from '../../client/usage/useBankedResets.ts';
import { useTexts } from '../../platform/messages/useTranslate.ts';
import { useStore, useStoreSelector } from '../../platform/stores/useStoreSelector.ts';
import { useNowMs } from '../../platform/timing/useNowMs.ts';
import { text } from './messages.ts';
import type { Tray } from './tray.ts';
import type { TrayIntent } from './trayActions.ts';
import { TrayBanner } from './TrayBanner.tsx';
import { unifiedUsageLimitBanner, usageLimitBanner } from './usageLimitBanner.ts';
import {
  type BankedReset,
  type UsageLimitCard,
  usageLimitCard,
  type UsageReading,
} from './usageLimitCard.ts';

export interface UsageLimitTrayProps {
  tray: Tray;
  onDismiss: () => void;
  /** The user has more usage. Leaves the focus where it is. */
  onLifted: () => void;
  /** The focus needs a new place. */
  onTrayGone: () => void;
  onOpenBuyCredits: () => void;
  onOpenUsageSettings: () => void;
}

export function UsageLimitTray({
  tray,
  onDismiss,
  onLifted,
  onTrayGone,
  onOpenBuyCredits,
  onOpenUsageSettings,
}: UsageLimitTrayProps) {
  const texts = useTexts();
  const openLink = useLinkOpener();
  const showToast = useShowToast();
  const { stateOf: upgradeStateOf, click } = useDashboardActionInvoker();
  const nowMs = useNowMs();
  const usage = useUsageReading();
  const { usageSummary, suggestedPlan } = useClient();
  // Somebody else's limit: the viewer's own usage says nothing of it, and no reset of theirs lifts it.
  const isOwnLimit = !tray.usageLimit;
  const resets = useBankedResets({ offersReferralAlone: true });
  const openReferral = use(ReferralOpenerContext);
  const openResetLimits = use(ResetLimitsOpenerContext);
  const isUnifiedBillingEligible = useStoreSelector(
    usageSummary.snapshots,
    (summary) => shownValue(summary)?.isUnified === true,
  );
  const card: UsageLimitCard = {
    ...usageLimitCard(texts, tray, isOwnLimit ? usage : null, { isUnifiedBillingEligible }),
    // The choice of a plan; with a label, it comes as a link.
    offersPlanChange: tray.actions?.some((action) => 'url' in action && action.url === PLANS_URL) === true,
  };
  const leave = () => {
    const hasFocus = document.activeElement?.closest(`[data-tray-id="${CSS.escape(tray.id)}"]`);
    onLifted();
    if (hasFocus) onTrayGone();
  };
  useGoneAfterReset(isOwnLimit ? usage : null, () => {
    if (resets.isPending) showToast({ kind: 'success', text: texts.say(text.resetUsed) });
    leave();
  });
  useGoneAfterPurchase(isOwnLimit && card.isUnified, leave);
  const bannerOf = card.isUnified ? unifiedUsageLimitBanner : usageLimitBanner;

  const follow = (intent: TrayIntent) => {
    if (intent.kind === 'buy-credits') onOpenBuyCredits();
    if (intent.kind === 'see-usage') {
      suggestedPlan.set(planOf(card.ctas));
      onOpenUsageSettings();
    }
    if (intent.kind === 'increase-limits') openLink(SPENDING_DASHBOARD_URL);
    if (intent.kind === 'upgrade-cta') click(intent.key, intent.cta);
    if (intent.kind === 'use-banked-reset') resets.confirmAndRedeem();
    if (intent.kind === 'open-referral') openReferral?.();
    if (intent.kind === 'opt-into-training') openResetLimits?.();
  };
  const banner = bannerOf(texts, {
    card,
    nowMs,
    upgradeStateOf,
    bankedReset: isOwnLimit && resets.isOffered ? bankedResetOf(texts, resets) : null,
    offersReferral: isOwnLimit && resets.isReferralOffered,
    offersTrainingOptIn: isOwnLimit && openResetLimits !== null,
  });
  return <TrayBanner {...{ tray, banner, onDismiss }} onIntent={follow} />;
}

/** The plan that the backend would have the user take. */
function planOf(ctas: UsageLimitCard['ctas']): string | null {
  const upgrade = ctas.find((offer) => offer.kind === 'upgrade-cta');
  return upgrade ? (upgrade.cta.kind ?? upgrade.cta.label) : null;
}

const bankedResetOf = (
  { say }: Texts,
  { canRedeem, isPending, notice, waitText }: ResetsControl,
): BankedReset => ({
  canRedeem,
  isPending,
  actionLabel: say(text.useReset),
  notice: notice?.tone === 'error' ? notice.text : waitText,
  readyText: canRedeem ? say(text.resetInstead) : null,
});

/** A limit that was lifted needs no notice. */
function useGoneAfterReset(usage: UsageReading | null, onGone: () => void): void {
  const wasSpent = useRef(false);
  const isSpent = usage && isUsedUp(usage.percentUsed);
  const leave = useEffectEvent(onGone);
  useEffect(() => {
    if (isSpent === false && wasSpent.current) leave();
    if (isSpent !== null) wasSpent.current = isSpent;
  }, [isSpent]);
}

/** Credits pay for what goes beyond the limit, unless they have reached a monthly limit of their own. */
function useGoneAfterPurchase(hasCredits: boolean, onGone: () => void): void {
  const { unifiedCredits } = useClient();
  useEffect(() => {
    if (hasCredits) unifiedCredits.load();
  }, [hasCredits, unifiedCredits]);
  const wallet = shownValue(useStore(unifiedCredits.snapshots));
  const balance = wallet?.balance.unitMicros;
  const before = useRef(balance);
  const leave = useEffectEvent(() => {
    const limit = wallet?.monthlySpendLimit?.unitMicros ?? Infinity;
    if (hasCredits && (wallet?.monthlyUsage?.unitMicros ?? 0) < limit) onGone();
  });
  useEffect(() => {
    if (balance !== undefined && before.current !== undefined && balance > before.current) leave();
    before.current = balance;
  }, [balance]);
}

/** Null while it isn't known, or can't be: then the tray shows the backend's own text. */
function useUsageReading(): UsageReading | null {
  const { weeklyUsage, usageSummary, dataSharing } = useClient();
  useEffect(() => {
    // What was read before the limit says nothing of it.
    void weeklyUsage.refresh();
    void usageSummary.refresh();
    dataSharing.load();
  }, [weeklyUsage, usageSummary, dataSharing]);
  return shownValue(useStore(weeklyUsage.snapshots)) ?? null;
}
