import type { AccountUsageSummary, BankedResetRefusal } from '../../../contracts/host/usage.ts';
import { type CellView, createCell } from '../../../foundation/resources/cell.ts';
import { shownValue } from '../../../foundation/resources/readState.ts';
import type { Resource } from '../../../foundation/resources/resource.ts';
import { captureError } from '../../platform/errorReports.ts';
import type { ModuleDeps } from '../clientModule.ts';

export type BankedResetOutcome = { kind: 'used' } | { kind: 'refused'; refusal: BankedResetRefusal };

export interface BankedResetState {
  isPending: boolean;
  /** How the last attempt ended. */
  outcome: BankedResetOutcome | null;
}

/** Resets of the week's usage that the user has saved up. */
export interface BankedResetStore {
  state: CellView<BankedResetState>;
  /** Spends one. Does nothing while another is being spent, wherever that was asked for. */
  redeem(): Promise<void>;
}

const untouched: BankedResetState = { isPending: false, outcome: null };

export function createBankedResets({
  desktop,
  usageSummary,
  rereadUsage,
}: Pick<ModuleDeps, 'desktop'> & {
  usageSummary: Pick<Resource<AccountUsageSummary>, 'snapshots'>;
  rereadUsage(): Promise<unknown>;
}) {
  const state = createCell(untouched, { name: 'banked-resets' });
  /** The period in which a reset was last asked for. */
  let askedPeriodMs: number | undefined;

  const periodStartMs = () => shownValue(usageSummary.snapshots.get())?.currentPeriodStartMs;
  // A refusal shows until another period begins, and a used reset until that period's usage is above 0%.
  const stopWatching = usageSummary.snapshots.subscribe(() => {
    const summary = shownValue(usageSummary.snapshots.get());
    const { outcome } = state.get();
    if (!outcome || !summary || summary.currentPeriodStartMs === askedPeriodMs) return;
    if (outcome.kind === 'refused' || Math.round(summary.tambUsagePercent ?? 0) > 0) state.set(untouched);
  });
  const spend = async (expectedCurrentPeriodStartMs: number): Promise<BankedResetOutcome> => {
    try {
      const answer = await desktop.redeemMivrenBankedReset({ expectedCurrentPeriodStartMs });
      return answer.ok ? { kind: 'used' } : { kind: 'refused', refusal: answer.refusal };
    } catch (error) {
      captureError(error, { area: 'settings-usage', level: 'warning' });
      return { kind: 'refused', refusal: { kind: 'failed' } };
    }
  };

  return {
    state,
    async redeem() {
      const startMs = periodStartMs();
      if (state.get().isPending || startMs === undefined) return;
      askedPeriodMs = startMs;
      state.set({ isPending: true, outcome: null });
      let outcome = await spend(startMs);
      try {
        // Until the new period is known, a second press would only be refused. And what failed may have worked.
        await rereadUsage();
        // If the period is a new one, only the answer was lost. A user told to try again would spend another reset.
        const hasFailed = outcome.kind === 'refused' && outcome.refusal.kind === 'failed';
        if (hasFailed && (periodStartMs() ?? startMs) !== startMs) outcome = { kind: 'used' };
      } finally {
        state.set({ isPending: false, outcome });
      }
    },
    reset: () => state.set(untouched),
    dispose: stopWatching,
  };
}
