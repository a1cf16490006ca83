import { useDashboardActionInvoker } from '../../client/usage/dashboardActions.ts';
import type { ResetsControl } from '../../client/usage/useBankedResets.ts';
import { AppIcon } from '../../platform/app-kit/icons/AppIcon.tsx';
import { useTexts, useTranslate } from '../../platform/messages/useTranslate.ts';
import { Button } from '../../platform/ui-kit/buttons/Button.tsx';
import { useSettingsAnchor } from '../../settings-rows/SettingsFocusFrame.tsx';
import { CreditsRows } from './CreditsRows.tsx';
import { EnterpriseUsage } from './EnterpriseUsage.tsx';
import { MeterRow } from './MeterRow.tsx';
import { text } from './messages.ts';
import { buildCompactUsageModel, placeBillingLink, type UpgradeRow } from './model/compactModel.ts';
import { areCreditsRefused, canManageOnDemand, type UsageFacts } from './model/facts.ts';
import { OnDemandEnableRow, OnDemandLimitRows, OnDemandMeterRow } from './OnDemandRows.tsx';
import { UsageBreakdownChart } from './charts/BreakdownSwitch.tsx';
import { CompactResets } from './ResetRows.tsx';
import { SpendLimitMeter } from './SpendLimitMeter.tsx';
import { useBillingPage } from './useBillingPage.ts';
import { UsageRow } from './UsageRow.tsx';
import './usagePane.css';

/** The older layout: cards without titles. */
export function CompactUsagePane({ facts, resets }: { facts: UsageFacts; resets: ResetsControl }) {
  const texts = useTexts();
  const { summary, nowMs, spendingDashboardUrl: dashboardUrl } = facts;
  const model = buildCompactUsageModel(texts, summary, nowMs);
  const { onDemandRow, upgradeRows, billing } = placeBillingLink(texts, model, summary, {
    canManageOnDemand: canManageOnDemand(facts),
    dashboardUrl,
    creditsRefused: areCreditsRefused(facts.credits),
  });
  const { enterpriseTeamId: teamId, weekly, includedUsageTitle, includedUsageDescription } = model;
  const { spendLimit, onDemand, enterpriseTeamId } = model;
  return (
    <div className="tamb-usage-section" data-compact>
      {weekly && (
        <Card>
          <MeterRow
            anchorId="usage"
            title={includedUsageTitle}
            meter={weekly}
            figure="percent-used"
            hint={!summary.hasNonZeroIncludedLimit && texts.say(text.noIncludedUsage)}
          />
          {includedUsageDescription && <p className="tamb-usage-footer">{includedUsageDescription}</p>}
        </Card>
      )}
      {teamId !== null && (
        <AnchoredCard anchorId="personal-usage">
          <SpendLimitMeter teamId={teamId} isCompact />
          <EnterpriseUsage teamId={teamId} nowMs={nowMs} />
        </AnchoredCard>
      )}
      <AnchoredCard anchorId="orvo-bot-usage">
        <UsageBreakdownChart enterpriseTeamId={enterpriseTeamId} />
      </AnchoredCard>
      {onDemandRow && (
        <Card>
          {onDemandRow === 'credits' && <CreditsRows isCompact />}
          {onDemandRow === 'enable' && <OnDemandEnableRow dashboardUrl={dashboardUrl} isCompact />}
          {onDemandRow === 'meter' && onDemand && <OnDemandMeterRow meter={onDemand} />}
          {onDemandRow === 'editor' && spendLimit && (
            <OnDemandLimitRows
              spendLimit={spendLimit}
              meter={onDemand}
              usedCents={summary.onDemand?.usedCents ?? 0}
            />
          )}
        </Card>
      )}
      {teamId === null && (resets.isOffered || resets.isReferralOffered) && (
        <AnchoredCard anchorId="usage-resets">
          <CompactResets resets={resets} />
        </AnchoredCard>
      )}
      {(upgradeRows.length > 0 || billing) && (
        <Card>
          {upgradeRows.map((row, index) => (
            <CompactUpgradeRow key={row.key} row={row} isFirst={index === 0} />
          ))}
          {billing && <CompactBillingRow {...billing} />}
        </Card>
      )}
    </div>
  );
}

const Card = ({ children }: { children: React.ReactNode }) => (
  <div className="tamb-settings-section__card">{children}</div>
);

const AnchoredCard = ({
  anchorId,
  children,
}: {
  anchorId: Parameters<typeof useSettingsAnchor>[0];
  children: React.ReactNode;
}) => (
  <div {...useSettingsAnchor(anchorId)} className="tamb-settings-section__card">
    {children}
  </div>
);

function CompactUpgradeRow({ row, isFirst }: { row: UpgradeRow; isFirst: boolean }) {
  const { click, stateOf } = useDashboardActionInvoker();
  const { isPending, notice } = stateOf(row.key);
  const isError = notice?.tone === 'error';
  return (
    <UsageRow
      anchorId={isFirst ? 'plan' : null}
      aliasAnchorIds={row.aliasAnchors}
      label={<bdi>{row.rowLabel ?? row.cta.label}</bdi>}
      description={notice && !isError ? notice.text : row.description}
      note={isError ? { isError, text: notice.text } : null}
    >
      {row.buttonLabel !== null && (
        <Button
          size="sm"
          disabled={row.cta.disabled}
          isPending={isPending}
          onClick={() => click(row.key, row.cta)}
        >
          {row.isSuperOrvoLink && <AppIcon sizePx={12} />}
          {row.buttonLabel}
        </Button>
      )}
    </UsageRow>
  );
}

function CompactBillingRow({ label, url }: { label: string; url: string }) {
  const say = useTranslate();
  const openPage = useBillingPage();
  return (
    <UsageRow anchorId="billing" label={label}>
      <Button size="sm" trailingIcon="arrow-right-up" onClick={() => openPage(url)}>
        {say(text.manageBillingTitle)}
      </Button>
    </UsageRow>
  );
}
