import type { AccountCta, AccountUsageSummary } from '../../../../contracts/host/usage.ts';
import type { SettingsAnchorId } from '../../../../foundation/deeplink/settingsAnchors.ts';
import type { Texts } from '../../../../foundation/messages/texts.ts';
import type { SpendLimit } from '../../../../foundation/model/accounts/spendLimit.ts';
import { text } from '../messages.ts';
import { billingLinkOf, isSameAddress, leadsToBilling } from './billingLink.ts';
import { canEnableOnDemand, paysWithCredits } from './facts.ts';
import { includedUsageDescription, includedUsageMeter, type Meter, onDemandMeter } from './meters.ts';
import {
  createKeyCounter,
  createSupportingTexts,
  ctaKey,
  isButtonless,
  isSuperOrvoLink,
  planDescriptionOf,
  planNameOf,
} from './planBlocks.ts';

export interface UpgradeRow {
  key: string;
  cta: AccountCta;
  /** This and the next two stand on the first row only. */
  rowLabel: string | null;
  planName: string | null;
  planDescription: string | null;
  supportingText: string | null;
  isSuperOrvoLink: boolean;
  buttonLabel: string | null;
  description: string | null;
  aliasAnchors: readonly SettingsAnchorId[];
}

/** What the older layout shows: all of the account on a few rows. */
export interface CompactUsageModel {
  enterpriseTeamId: number | null;
  weekly: Meter | null;
  includedUsageTitle: string;
  includedUsageDescription: string | null;
  onDemand: Meter | null;
  spendLimit: SpendLimit | null;
  onDemandEnablePending: boolean;
  manageBillingLabel: string;
  upgradeRows: readonly UpgradeRow[];
}

export function buildCompactUsageModel(
  texts: Texts,
  summary: AccountUsageSummary,
  nowMs: number,
): CompactUsageModel {
  const { say } = texts;
  const { enterpriseTeamId, onDemand, spendLimit } = summary;
  if (enterpriseTeamId !== null)
    return {
      enterpriseTeamId,
      weekly: null,
      includedUsageTitle: say(text.includedUsage),
      includedUsageDescription: null,
      onDemand: null,
      spendLimit: null,
      onDemandEnablePending: false,
      manageBillingLabel: say(text.billing),
      upgradeRows: [],
    };
  const usage = {
    percent: summary.tambUsagePercent,
    nextResetMs: summary.tambUsageResetTimestampMs,
    hasNonZeroIncludedLimit: summary.hasNonZeroIncludedLimit,
  };
  return {
    enterpriseTeamId,
    weekly: includedUsageMeter(texts, usage, nowMs),
    includedUsageTitle: say(text.weeklyLimit),
    includedUsageDescription: includedUsageDescription(texts, usage),
    onDemand: onDemand && onDemandMeter(texts, onDemand, nowMs),
    spendLimit,
    onDemandEnablePending: canEnableOnDemand(summary),
    manageBillingLabel: say(text.manageOnDemandOnMivren),
    upgradeRows: buildUpgradeRows(texts, summary),
  };
}

function buildUpgradeRows(texts: Texts, summary: AccountUsageSummary): UpgradeRow[] {
  const supportingTextOf = createSupportingTexts(texts);
  const keyOf = createKeyCounter();
  return summary.upgradeCtas.map((cta, index): UpgradeRow => {
    const isFirst = index === 0;
    const planName = isFirst ? planNameOf(texts, summary) : null;
    const planDescription = isFirst ? planDescriptionOf(texts, summary) : null;
    const supportingText = supportingTextOf(cta);
    const hasButton = !isButtonless(cta);
    return {
      key: keyOf(ctaKey(cta)),
      cta,
      rowLabel: planName === null ? null : texts.say(text.planIs, { plan: planName }),
      planName,
      planDescription,
      supportingText,
      isSuperOrvoLink: isSuperOrvoLink(cta),
      buttonLabel: hasButton ? cta.label : null,
      description: planDescription ?? (hasButton ? supportingText : null),
      aliasAnchors: [],
    };
  });
}

export interface BillingPlacement {
  onDemandRow: 'credits' | 'enable' | 'editor' | 'meter' | null;
  upgradeRows: readonly UpgradeRow[];
  billing: { label: string; url: string } | null;
}

/** Puts the link to the bills where it doesn't show twice. */
export function placeBillingLink(
  { say }: Texts,
  model: CompactUsageModel,
  summary: AccountUsageSummary,
  account: { canManageOnDemand: boolean; dashboardUrl: string; creditsRefused: boolean },
): BillingPlacement {
  const { canManageOnDemand: managesOnDemand, dashboardUrl } = account;
  const { upgradeRows, manageBillingLabel } = model;
  const onDemandRow = onDemandRowOf(model, summary, account);
  const placement = { onDemandRow, upgradeRows, billing: null };
  const link = billingLinkOf(summary, { managesOnDemand, dashboardUrl });
  if (!link || (onDemandRow === 'enable' && isSameAddress(link.url, dashboardUrl))) return placement;
  const [first, ...further] = upgradeRows;
  if (link.purpose !== 'billing' || !first || !leadsToBilling(first.cta, link)) {
    const label = link.purpose === 'billing' ? say(text.manageBillingOnMivren) : manageBillingLabel;
    return { ...placement, billing: { label, url: link.url } };
  }
  const folded: UpgradeRow = {
    ...first,
    cta: { ...first.cta, action: { kind: 'open-url', url: link.url } },
    planDescription: say(text.yourBillingOnMivren),
    description: say(text.yourBillingOnMivren),
    aliasAnchors: ['billing'],
  };
  return { ...placement, upgradeRows: [folded, ...further] };
}

function onDemandRowOf(
  { enterpriseTeamId, spendLimit, onDemand, onDemandEnablePending }: CompactUsageModel,
  summary: AccountUsageSummary,
  { canManageOnDemand, creditsRefused }: { canManageOnDemand: boolean; creditsRefused: boolean },
): BillingPlacement['onDemandRow'] {
  if (enterpriseTeamId !== null) return null;
  if (paysWithCredits(summary)) return creditsRefused ? null : 'credits';
  if (spendLimit) return 'editor';
  if (canManageOnDemand && onDemandEnablePending) return 'enable';
  return onDemand && 'meter';
}
