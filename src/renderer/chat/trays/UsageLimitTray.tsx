import { useEffect } from 'react';
import { SPENDING_DASHBOARD_URL } from '../../../foundation/model/accounts/usageAction.ts';
import { shownValue } from '../../../foundation/resources/readState.ts';
import { useLinkOpener } from '../../client/links/linkOpener.ts';
import { useClient } from '../../client/useClient.tsx';
import { useDashboardActionInvoker } from '../../client/usage/dashboardActions.ts';
import { useTexts } from '../../platform/messages/useTranslate.ts';
import { useStore } from '../../platform/stores/useStoreSelector.ts';
import { useNowMs } from '../../platform/timing/useNowMs.ts';
import type { Tray } from './tray.ts';
import type { TrayIntent } from './trayActions.ts';
import { TrayBanner } from './TrayBanner.tsx';
import { unifiedUsageLimitBanner, usageLimitBanner } from './usageLimitBanner.ts';
import { usageLimitCard, type UsageReading } from './usageLimitCard.ts';

export interface UsageLimitTrayProps {
  tray: Tray;
  onDismiss: () => void;
  onOpenBuyCredits: () => void;
  onOpenUsageSettings: () => void;
}

// LATER(billing): whether the account has unified billing.
const account = { isUnifiedBillingEligible: false };
// LATER(usage): the banked reset, the referral and the training opt-in, with their three intents.
const offers = { bankedReset: null, offersReferral: false, offersTrainingOptIn: false };

export function UsageLimitTray({
  tray,
  onDismiss,
  onOpenBuyCredits,
  onOpenUsageSettings,
}: UsageLimitTrayProps) {
  const texts = useTexts();
  const openLink = useLinkOpener();
  const { stateOf: upgradeStateOf, click } = useDashboardActionInvoker();
  const nowMs = useNowMs();
  const usage = useUsageReading();
  // Somebody else's limit: the viewer's own usage says nothing of it.
  const card = usageLimitCard(texts, tray, tray.usageLimit ? null : usage, account);
  const bannerOf = card.isUnified ? unifiedUsageLimitBanner : usageLimitBanner;

  const follow = (intent: TrayIntent) => {
    if (intent.kind === 'buy-credits') onOpenBuyCredits();
    if (intent.kind === 'see-usage') onOpenUsageSettings();
    if (intent.kind === 'increase-limits') openLink(SPENDING_DASHBOARD_URL);
    if (intent.kind === 'upgrade-cta') click(intent.key, intent.cta);
  };
  const banner = bannerOf(texts, { ...offers, card, nowMs, upgradeStateOf });
  return <TrayBanner {...{ tray, banner, onDismiss }} onIntent={follow} />;
}

/** Null while it isn't known, or can't be: then the tray shows the backend's own text. */
function useUsageReading(): UsageReading | null {
  const { weeklyUsage } = useClient();
  useEffect(() => {
    // What was read before the limit says nothing of it.
    void weeklyUsage.refresh();
  }, [weeklyUsage]);
  return shownValue(useStore(weeklyUsage.snapshots)) ?? null;
}
