import { useEffect, useState } from 'react';
import { SPENDING_DASHBOARD_URL } from '../../../foundation/model/accounts/usageAction.ts';
import { useLinkOpener } from '../../client/links/linkOpener.ts';
import { useClient } from '../../client/useClient.tsx';
import { useTexts } from '../../platform/messages/useTranslate.ts';
import { useNowMs } from '../../platform/timing/useNowMs.ts';
import type { Tray } from './tray.ts';
import type { TrayIntent } from './trayActions.ts';
import { TrayBanner } from './TrayBanner.tsx';
import { unifiedUsageLimitBanner, usageLimitBanner } from './usageLimitBanner.ts';
import { usageLimitCard, type UsageReading } from './usageLimitCard.ts';
import { useUpgradeRunner } from './useUpgradeRunner.ts';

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
  const { upgradeStateOf, run } = useUpgradeRunner();
  const nowMs = useNowMs();
  const usage = useUsageReading();
  // Somebody else's limit: the viewer's own usage says nothing of it.
  const card = usageLimitCard(texts, tray, tray.usageLimit ? null : usage, account);
  const bannerOf = card.isUnified ? unifiedUsageLimitBanner : usageLimitBanner;

  const follow = (intent: TrayIntent) => {
    if (intent.kind === 'buy-credits') onOpenBuyCredits();
    if (intent.kind === 'see-usage') onOpenUsageSettings();
    if (intent.kind === 'increase-limits') openLink(SPENDING_DASHBOARD_URL);
    if (intent.kind === 'upgrade-cta') run(intent.key, intent.cta);
  };
  const banner = bannerOf(texts, { ...offers, card, nowMs, upgradeStateOf });
  return <TrayBanner {...{ tray, banner, onDismiss }} onIntent={follow} />;
}

// LATER(usage): from the weekly usage store.
function useUsageReading(): UsageReading | null {
  const { desktop } = useClient();
  const [usage, setUsage] = useState<UsageReading | null>(null);
  useEffect(() => {
    // If the usage can't be read, the tray shows the backend's own text.
    desktop.getMivrenWeeklyUsage().then(setUsage, () => setUsage(null));
  }, [desktop]);
  return usage;
}
