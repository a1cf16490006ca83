import type { ResetsControl } from '../../client/usage/useBankedResets.ts';
import { useTexts, useTranslate } from '../../platform/messages/useTranslate.ts';
import { SettingLine } from '../../settings-rows/SettingLine.tsx';
import { SettingsSection } from '../../settings-rows/SettingsSection.tsx';
import { CreditsRows } from './CreditsRows.tsx';
import { MeterRow } from './MeterRow.tsx';
import { text } from './messages.ts';
import type { UsageBlock, UsageSection } from './model/blocks.ts';
import type { UsagePaneState } from './model/facts.ts';
import { usageSectionsOf } from './model/sections.ts';
import { OnDemandEnableRow, OnDemandLimitRows, OnDemandMeterRow } from './OnDemandRows.tsx';
import { OrvoBotUsageChart } from './charts/BreakdownSwitch.tsx';
import { BillingRow, EnterprisePlanRow, PlanRow, UnifyBanner } from './PlanRows.tsx';
import { ReferralRow, ResetRows } from './ResetRows.tsx';
import { MeterRowSkeleton, SkeletonRows } from './skeletons.tsx';
import { SpendLimitMeter } from './SpendLimitMeter.tsx';
import './usagePane.css';

export interface SectionedUsagePaneProps {
  state: UsagePaneState;
  resets: ResetsControl;
}

/** Everything about an account's usage, a card for each subject. */
export function SectionedUsagePane({ state, resets }: SectionedUsagePaneProps) {
  const texts = useTexts();
  const { unifyBannerHref, sections } = usageSectionsOf(texts, state);
  const usedCents = state.kind === 'ready' ? (state.facts.summary.onDemand?.usedCents ?? 0) : 0;
  return (
    <div className="tamb-usage-section">
      {unifyBannerHref !== null && <UnifyBanner href={unifyBannerHref} />}
      {sections.map(({ id, blocks }) => (
        <SettingsSection key={id} anchorId={id}>
          {blocks.map((block, index) => (
            <Block key={keyOf(id, block, index)} {...{ block, resets, usedCents }} />
          ))}
        </SettingsSection>
      ))}
    </div>
  );
}

/** A row keeps what became of its button when others come or go. */
const keyOf = (section: UsageSection['id'], block: UsageBlock, index: number): string =>
  block.kind === 'offer' ? block.key : `${section}:${block.kind}:${index}`;

function Block({
  block,
  resets,
  usedCents,
}: {
  block: UsageBlock;
  resets: ResetsControl;
  usedCents: number;
}) {
  const say = useTranslate();
  switch (block.kind) {
    case 'plan':
      return <PlanRow {...block} label={block.name} hint={block.description} />;
    case 'offer':
      return <PlanRow {...block} label={block.benefit} hint={null} />;
    case 'billing':
      return <BillingRow {...block} />;
    case 'enterprise-plan':
      return <EnterprisePlanRow />;
    case 'spend-limit':
      return <SpendLimitMeter teamId={block.teamId} />;
    case 'orvo-bot-chart':
      return <OrvoBotUsageChart {...block} enterpriseTeamId={block.teamId} />;
    case 'no-allowance':
      return <SettingLine label={say(text.noAllowance)} />;
    case 'usage-meter':
      return (
        <MeterRow
          anchorId="usage"
          title={block.title}
          meter={block.meter}
          figure="percent-used"
          hint={block.keepGoing}
        />
      );
    case 'credits':
      return <CreditsRows />;
    case 'on-demand-enable':
      return <OnDemandEnableRow {...block} />;
    case 'on-demand-meter':
      return <OnDemandMeterRow meter={block.meter} />;
    case 'on-demand-editor':
      return <OnDemandLimitRows {...block} usedCents={usedCents} />;
    case 'resets':
      return <ResetRows resets={resets} />;
    case 'referral':
      return <ReferralRow />;
    case 'placeholder':
      return block.shape === 'meter' ? <MeterRowSkeleton /> : <SkeletonRows count={1} />;
  }
}
