import { useCallback, useEffect } from 'react';
import type { AccountUsageSummary, WeeklyUsage } from '../../../contracts/host/usage.ts';
import type { SettingsAnchorId } from '../../../foundation/deeplink/settingsAnchors.ts';
import { shownValue } from '../../../foundation/resources/readState.ts';
import { isUnknownRecord } from '../../../foundation/validate/records.ts';
import { useAuthState } from '../../client/account/useAuth.ts';
import { useDynamicConfig, useFeatureGate } from '../../client/experiments/featureGates.ts';
import { useStoreRead } from '../../client/reads/useStoreRead.ts';
import { type ResetsControl, useBankedResets } from '../../client/usage/useBankedResets.ts';
import { useClient } from '../../client/useClient.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import type { EntrypointViewProps } from '../../platform/navigation/catalog/entrypoint.ts';
import { useStore } from '../../platform/stores/useStoreSelector.ts';
import { useNowMs } from '../../platform/timing/useNowMs.ts';
import type { SettingsFocus, SettingsParams } from '../../settings-rows/anchors.ts';
import { SettingsFocusFrame } from '../../settings-rows/SettingsFocusFrame.tsx';
import { CompactUsagePane } from './CompactUsagePane.tsx';
import { text } from './messages.ts';
import { paysWithCredits, spendingDashboardUrlOf, type UsagePaneState } from './model/facts.ts';
import { SectionedUsagePane } from './SectionedUsagePane.tsx';
import { SkeletonRows } from './skeletons.tsx';

const USAGE_SUMMARY = { name: 'usage-summary', copy: text.couldNotLoad };

/** Where a link leads when the layout lacks its section. */
const sectionedPlaces: Partial<Record<SettingsAnchorId, SettingsAnchorId>> = { 'personal-usage': 'usage' };
const compactPlaces: Partial<Record<SettingsAnchorId, SettingsAnchorId>> = {
  'usage-limits': 'usage',
  'my-plan': 'plan',
  'additional-usage': 'on-demand',
};

/** The pane of the settings that shows what the account has used, and what it pays. */
export function UsageSettingsView({ link }: EntrypointViewProps<SettingsParams>) {
  const isUsagePageOn = useDynamicConfig(
    'tamb_usage_breakdown',
    (settings) => !isUnknownRecord(settings) || settings.enabled !== false,
  );
  const focus = link.params?.focusSetting;
  const places = isUsagePageOn ? sectionedPlaces : compactPlaces;
  return (
    <SettingsFocusFrame focus={focus ? focusIn(places, focus) : null}>
      <UsagePane isSectioned={isUsagePageOn} />
    </SettingsFocusFrame>
  );
}

const focusIn = (places: typeof sectionedPlaces, focus: SettingsFocus): SettingsFocus => ({
  ...focus,
  anchor: places[focus.anchor] ?? focus.anchor,
});

function UsagePane({ isSectioned }: { isSectioned: boolean }) {
  const say = useTranslate();
  const { usageSummary, weeklyUsage } = useClient();
  const resets = useBankedResets({ offersReferralAlone: true });
  // Must stay the same function, or a failed read would never be read again.
  const refresh = useCallback(() => {
    void usageSummary.refresh();
    // The notices over the composer are drawn from it, and must not say something else.
    void weeklyUsage.refresh();
  }, [usageSummary, weeklyUsage]);
  useEffect(refresh, [refresh]);
  const read = useStoreRead(USAGE_SUMMARY, usageSummary.snapshots, refresh, { reread: refresh });
  const nobody = <p className="tamb-usage-state">{say(text.signInToSee)}</p>;
  return read.panel({
    value: (summary) => <Layout {...{ summary, resets, isSectioned }} />,
    loading: isSectioned ? (
      // The same as above, so that what has the focus stays when the figures come.
      <Layout summary={null} {...{ resets, isSectioned }} />
    ) : (
      <SkeletonRows count={3} status={say(text.loading)} />
    ),
    empty: nobody,
    unavailable: nobody,
  });
}

type UsageView =
  null | { kind: 'saved-weekly'; usage: WeeklyUsage } | { kind: 'read'; summary: AccountUsageSummary };

/** All that the pane is drawn from. Nothing of the credits is loaded for an account that has none. */
function useUsagePaneState(view: UsageView, resets: ResetsControl): UsagePaneState {
  const { unifiedCredits, suggestedPlan: plan } = useClient();
  const nowMs = useNowMs();
  const { status } = useAuthState();
  const onDemandGateOn = useFeatureGate('tamb_on_demand_settings');
  const credits = useStore(unifiedCredits.snapshots);
  const suggestedPlan = useStore(plan);
  const summary = view?.kind === 'read' ? view.summary : null;
  const hasCredits = summary !== null && paysWithCredits(summary) && summary.enterpriseTeamId === null;
  useEffect(() => {
    if (hasCredits) unifiedCredits.load();
  }, [hasCredits, unifiedCredits]);
  if (view === null) return { kind: 'pending' };
  if (view.kind === 'saved-weekly') return { ...view, nowMs };
  const spendingDashboardUrl = spendingDashboardUrlOf(
    status.kind === 'logged-in' ? (status.authId ?? null) : null,
  );
  return {
    kind: 'ready',
    facts: {
      summary: view.summary,
      nowMs,
      resets,
      onDemandGateOn,
      credits,
      suggestedPlan,
      spendingDashboardUrl,
    },
  };
}

interface LayoutProps {
  summary: AccountUsageSummary | null;
  resets: ResetsControl;
  isSectioned: boolean;
}

function Layout({ summary, resets, isSectioned }: LayoutProps) {
  // Until the account is read, the week's usage may be known from before.
  const usage = shownValue(useStore(useClient().weeklyUsage.snapshots));
  const saved: UsageView = usage ? { kind: 'saved-weekly', usage } : null;
  const state = useUsagePaneState(summary ? { kind: 'read', summary } : saved, resets);
  if (isSectioned) return <SectionedUsagePane state={state} resets={resets} />;
  return state.kind === 'ready' && <CompactUsagePane facts={state.facts} resets={resets} />;
}
