import type { AccountCta } from '../../../../contracts/host/usage.ts';
import type { SettingsAnchorId } from '../../../../foundation/deeplink/settingsAnchors.ts';
import type { SpendLimit } from '../../../../foundation/model/accounts/spendLimit.ts';
import type { Meter } from './meters.ts';

/** The button by which the user takes an offer. */
export interface PlanAction {
  key: string;
  cta: AccountCta;
  label: string;
  emphasis: 'primary' | 'secondary';
  withOrvoMark: boolean;
  /** The plan that the user was sent here for, if this is the one. */
  suggestedBy: string | null;
}

export interface PlanBlock {
  kind: 'plan';
  name: string;
  description: string | null;
  action: PlanAction | null;
  anchor: 'plan' | null;
  /** Links to these lead here too. */
  aliasAnchors: readonly SettingsAnchorId[];
}

/** What further usage costs, and who may change that. */
export type AdditionalUsageBlock =
  | { kind: 'credits' }
  | { kind: 'on-demand-enable'; dashboardUrl: string; description: string }
  | { kind: 'on-demand-meter'; meter: Meter }
  | { kind: 'on-demand-editor'; spendLimit: SpendLimit; meter: Meter | null };

/** A chart without usage has no window of its own, so its text names the one that would count. */
export type UsageWindow = 'week' | 'billing-period';

export type UsageBlock =
  | PlanBlock
  | AdditionalUsageBlock
  | { kind: 'offer'; key: string; benefit: string; action: PlanAction; anchor: 'plan' | null }
  | { kind: 'billing'; url: string; description: string }
  | { kind: 'enterprise-plan' }
  | { kind: 'spend-limit'; teamId: number }
  | {
      kind: 'orvo-bot-chart';
      teamId: number | null;
      emptyWindow: UsageWindow;
      /** The share of the week's allowance, whatever used it. */
      meterPercent: number | null;
    }
  | { kind: 'no-allowance' }
  | { kind: 'usage-meter'; title: string; meter: Meter; keepGoing: string | null }
  | { kind: 'resets' }
  | { kind: 'referral' }
  | { kind: 'placeholder'; shape: 'rows' | 'meter' };

/** In the order in which they are shown. */
export const USAGE_SECTIONS = [
  'my-plan',
  'usage-limits',
  'orvo-bot-usage',
  'additional-usage',
  'usage-resets',
] as const satisfies SettingsAnchorId[];

export interface UsageSection {
  id: (typeof USAGE_SECTIONS)[number];
  blocks: readonly UsageBlock[];
}
