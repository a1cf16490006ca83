/** What the pages show as the user's own use of the week. */
export interface WeeklyUsage {
  percentUsed: number;
  nextResetMs: number | null;
  hasNonZeroIncludedLimit: boolean;
  isTeamSeat: boolean;
  onDemand: { usedCents: number; limitCents: number | null } | null;
  orvoPlanLabel?: string;
  unifiedPlanName?: string;
  readForTeamId: number | null;
}

export interface EnterpriseSpendLimit {
  periodStartMs: number;
  periodEndMs: number;
  spentCents: number;
  limitCents: number | null;
  onDemandOnly: boolean;
}

export interface DailySpend {
  dayMs: number;
  spendCents: number;
}

export interface EnterpriseUsage {
  periodStartMs: number;
  periodEndMs: number;
  currentOrvoBotDailySpend: DailySpend[];
  currentTotalDailySpend: DailySpend[];
  /** Null when the last cycle couldn't be read. */
  previousTotalDailySpend: DailySpend[] | null;
  spendingLimitCents: number | null;
  isRequestBasedPricing: boolean;
}

export interface UsageBreakdown {
  unit: string;
  periodStartMs: number;
  periodEndMs: number;
  bots: null;
  days: { dayMs: number; byFlow: Record<string, number>; byBotId: Record<string, number> }[];
}

/** A button that the backend asks the pages to show. */
export interface AccountCta {
  label: string;
  disabled: boolean;
  kind: string | null;
  supportingText: string | null;
  action:
    | { kind: 'open-url'; url: string }
    | {
        kind: 'dashboard-action';
        action: string;
        args: Record<string, string>;
        successMessage: string | null;
      };
}

export type DashboardActionAnswer =
  { ok: true; message?: string } | { ok: false; message: string; openUrl?: string };
