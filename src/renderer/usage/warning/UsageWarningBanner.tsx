import { use, useEffect, useEffectEvent, useRef } from 'react';
import { BILLING_DASHBOARD_URL } from '../../../foundation/model/accounts/usageAction.ts';
import { shownValue } from '../../../foundation/resources/readState.ts';
import { useExposedGate, useFeatureGateState } from '../../client/experiments/featureGates.ts';
import { useLinkOpener } from '../../client/links/linkOpener.ts';
import type { UsageWarning } from '../../client/offers/usageWarning.ts';
import { useUsageWarning } from '../../client/offers/useUsageWarning.ts';
import { ShellActionsContext } from '../../client/shellActions.ts';
import { useDashboardActionInvoker } from '../../client/usage/dashboardActions.ts';
import { ReferralOpenerContext } from '../../client/usage/openers.ts';
import { useClient } from '../../client/useClient.tsx';
import { KitBanner } from '../../platform/app-kit/banner/KitBanner.tsx';
import { useTexts } from '../../platform/messages/useTranslate.ts';
import { useStore } from '../../platform/stores/useStoreSelector.ts';
import { useNowMs } from '../../platform/timing/useNowMs.ts';
import { text } from './messages.ts';
import { daysLeftAtPace, resetsInText } from './resetsIn.ts';
import { seatOfferActions, seatOfferOf } from './seatOffer.ts';
import { type WarningIntent, weeklyUsageBanner } from './weeklyUsageBanner.ts';

const SEAT_BANNER_GATE = 'orvo_bot_usage_banner_redesign';

/** Says over the composer that the week's usage runs low, and how to get more. */
export function UsageWarningBanner({ onGone }: { onGone: () => void }) {
  const { state, dismiss } = useUsageWarning();
  const { usageSummary } = useClient();
  useEffect(() => void usageSummary.load(), [usageSummary]);
  const { isVisible, teamSeat } = state;
  if (!isVisible) return null;
  const onDismiss = () => {
    dismiss();
    onGone();
  };
  return teamSeat ? (
    <TeamSeatUsageBanner {...{ state, teamSeat, onDismiss, onGone }} />
  ) : (
    <WeeklyUsageBanner state={state} onDismiss={onDismiss} />
  );
}

/** A warning can be due and have no banner to stand in. */
function useNotedAsShown({ thresholdPercent }: UsageWarning) {
  const { noteShown } = useUsageWarning();
  useEffect(noteShown, [thresholdPercent, noteShown]);
}

interface BannerProps {
  state: UsageWarning;
  onDismiss: () => void;
}

function WeeklyUsageBanner({ state, onDismiss }: BannerProps) {
  useNotedAsShown(state);
  const texts = useTexts();
  const nowMs = useNowMs();
  const openLink = useLinkOpener();
  const openReferral = use(ReferralOpenerContext);
  const openCredits = use(ShellActionsContext)?.openCredits;
  const { noteGetMoreUsage } = useUsageWarning();
  const { usageSummary } = useClient();
  const summary = shownValue(useStore(usageSummary.snapshots));

  const follow = (intent: WarningIntent) => {
    if (intent.kind === 'open-referral') return openReferral?.();
    noteGetMoreUsage();
    if (intent.kind === 'buy-credits' && openCredits) return openCredits('top-up');
    usageSummary.expectChange();
    openLink(intent.kind === 'open-url' ? intent.url : BILLING_DASHBOARD_URL);
  };
  const banner = weeklyUsageBanner(texts, {
    state,
    unifiedUpsellActions: summary?.isUnified ? (summary.unifiedUpsellActions ?? []) : null,
    resetsIn: resetsInText(texts, state.nextResetMs, nowMs),
    daysLeft: daysLeftAtPace(state.thresholdPercent, state.nextResetMs, nowMs),
    offersReferral: openReferral !== null,
  });
  return <KitBanner banner={banner} onIntent={follow} onDismiss={onDismiss} data-usage-warning="" />;
}

type SeatProps = BannerProps & {
  teamSeat: NonNullable<UsageWarning['teamSeat']>;
  /** The pressed button is gone, and the focus with it. */
  onGone: () => void;
};

export function TeamSeatUsageBanner(props: SeatProps) {
  useExposedGate(SEAT_BANNER_GATE);
  return useFeatureGateState(SEAT_BANNER_GATE) === 'on' && <TeamSeatBanner {...props} />;
}

export function TeamSeatBanner({ state, teamSeat, onDismiss, onGone }: SeatProps) {
  useNotedAsShown(state);
  const texts = useTexts();
  const { say } = texts;
  const nowMs = useNowMs();
  const { seatRequestRecorder, noteGetMoreUsage } = useUsageWarning();
  const { click, stateOf } = useDashboardActionInvoker();
  const summary = shownValue(useStore(useClient().usageSummary.snapshots));
  const offer = seatOfferOf(summary?.upgradeCtas, teamSeat.isRequestSent);
  const resets = resetsInText(texts, state.nextResetMs, nowMs);
  const isSent = offer.kind === 'sent';
  const bodies = {
    'own-seat': say(text.ownSeatOffer, { resets }),
    request: say(text.seatOffer, { resets }),
    sent: resets,
    none: resets,
    unknown: resets,
  };

  const hasAsked = useRef(false);
  const leave = useEffectEvent(onGone);
  useEffect(() => {
    if (isSent && hasAsked.current && document.activeElement === document.body) leave();
  }, [isSent]);

  const follow = () => {
    if (offer.kind !== 'own-seat' && offer.kind !== 'request') return;
    noteGetMoreUsage();
    hasAsked.current = offer.kind === 'request';
    click(offer.kind, offer.cta, offer.kind === 'request' ? seatRequestRecorder() : undefined);
  };
  return (
    <KitBanner
      data-usage-warning=""
      banner={{
        tone: 'neutral',
        icon: { kind: 'glyph', name: isSent ? 'check-circle' : 'gauge' },
        announce: 'status',
        title: isSent ? say(text.requestSent) : say(text.used, { percent: state.thresholdPercent }),
        body: bodies[offer.kind],
        actions: seatOfferActions(texts, offer, stateOf(offer.kind)),
        dismiss: { kind: 'close', label: say(text.dismiss) },
      }}
      onIntent={follow}
      onDismiss={onDismiss}
    />
  );
}
