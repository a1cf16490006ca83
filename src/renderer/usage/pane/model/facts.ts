import type { AccountUsageSummary, WeeklyUsage } from '../../../../contracts/host/usage.ts';
import { SPENDING_DASHBOARD_URL } from '../../../../foundation/model/accounts/usageAction.ts';
import type { ReadState } from '../../../../foundation/resources/readState.ts';
import type { PrepaidWallet } from '../../../client/credits/prepaid.ts';
import type { ResetsControl } from '../../../client/usage/useBankedResets.ts';
import { failureCodes } from '../../../client/transport/failureCodes.ts';

/** All that decides what the pane shows of an account. */
export interface UsageFacts {
  summary: AccountUsageSummary;
  nowMs: number;
  /** Whether on-demand usage may be managed from the app. */
  onDemandGateOn: boolean;
  resets: Pick<ResetsControl, 'isOffered' | 'isReferralOffered' | 'availableCount' | 'notice'>;
  credits: ReadState<PrepaidWallet>;
  suggestedPlan: string | null;
  spendingDashboardUrl: string;
}

export type UsagePaneState =
  | { kind: 'pending' }
  /** Only the week's usage is known, from before. */
  | { kind: 'saved-weekly'; usage: WeeklyUsage; nowMs: number }
  | { kind: 'ready'; facts: UsageFacts };

/** A page that signs in whoever is signed in here. */
export function spendingDashboardUrlOf(authId: string | null): string {
  const url = new URL(SPENDING_DASHBOARD_URL);
  if (authId !== null) url.searchParams.set('account', authId);
  return url.href;
}

export const paysWithCredits = ({ isUnified }: Pick<AccountUsageSummary, 'isUnified'>): boolean => isUnified;

/** There is a wallet, and this user may not use it. */
export const areCreditsRefused = (credits: UsageFacts['credits']): boolean =>
  credits.status === 'failed' && credits.failure.code === failureCodes.creditsRefused;

export const canManageOnDemand = ({
  summary,
  onDemandGateOn,
}: Pick<UsageFacts, 'summary' | 'onDemandGateOn'>) =>
  onDemandGateOn && summary.hasNonZeroIncludedLimit && !paysWithCredits(summary);

export const canEnableOnDemand = ({ onDemandSettings }: AccountUsageSummary): boolean =>
  onDemandSettings !== null && !onDemandSettings.enabled;
