import type { WeeklyUsage } from '../../../contracts/host/usage.ts';
import { isUsedUp } from '../../../foundation/model/accounts/usedPercent.ts';
import { type CellView, createCell } from '../../../foundation/resources/cell.ts';
import { deriveCell } from '../../../foundation/resources/deriveCell.ts';
import { shownValue } from '../../../foundation/resources/readState.ts';
import { createDebouncePolicy } from '../../../foundation/timing/debounce.ts';
import type { ModuleDeps } from '../clientModule.ts';
import { createPersistedSlice } from '../persistence/persistedSlice.ts';
import type { UsageMembers } from '../usage/usageModule.ts';
import { parseUsageWarningDismissal, type UsageWarningDismissal } from './warningDismissal.ts';

const THRESHOLDS_PERCENT = [90, 75] as const;
/** By then a short turn has been counted. */
const COUNTED_AFTER_MS = 4_000;

export interface UsageWarning {
  isVisible: boolean;
  /** The one that was passed last. */
  thresholdPercent: number;
  nextResetMs: number | null;
  /** For a seat that a team pays for. */
  teamSeat: { isRequestSent: boolean } | null;
}

/** Warns once at each threshold of the week's usage. At 100% the failed turn speaks for itself. */
export interface UsageWarningStore {
  snapshots: CellView<UsageWarning>;
  /** The warning stands on the screen. */
  noteShown(): void;
  /** It stays away until the next threshold, the next week or another team. */
  dismiss(): void;
  noteGetMoreUsage(): void;
  /** What to call once a request for a better seat has gone through. */
  seatRequestRecorder(): () => void;
  /** A prompt was sent, so the usage will change. */
  noteSend(): void;
}

const none: UsageWarning = { isVisible: false, thresholdPercent: 0, nextResetMs: null, teamSeat: null };

const thresholdOf = ({ percentUsed, hasNonZeroIncludedLimit }: WeeklyUsage): number | undefined =>
  hasNonZeroIncludedLimit && !isUsedUp(percentUsed)
    ? THRESHOLDS_PERCENT.find((threshold) => percentUsed >= threshold)
    : undefined;

export const isNearUsageLimit = (usage: WeeklyUsage | null): boolean =>
  usage !== null && thresholdOf(usage) !== undefined;

type Period = Pick<UsageWarningDismissal, 'nextResetMs' | 'teamId'>;
const periodOf = ({ nextResetMs, readForTeamId }: WeeklyUsage): Period => ({
  nextResetMs,
  teamId: readForTeamId ?? null,
});
const isSamePeriod = (one: Period, other: Period) =>
  one.nextResetMs === other.nextResetMs && one.teamId === other.teamId;

export function createUsageWarningStore({
  desktop,
  registry,
  clock,
  session,
  reports,
  weeklyUsage,
}: Pick<ModuleDeps, 'desktop' | 'registry' | 'clock' | 'session' | 'reports'> &
  Pick<UsageMembers, 'weeklyUsage'>) {
  const slice = createPersistedSlice({
    registry,
    slice: 'usage-warning',
    parse: parseUsageWarningDismissal,
  });
  /** Undefined until it is known what was put away before this start. */
  const dismissal = createCell<UsageWarningDismissal | null | undefined>(undefined);
  const seatRequest = createCell<Period | null>(null);
  const reported = new Set<string>();
  const usageNow = () => shownValue(weeklyUsage.snapshots.get());

  const isDismissed = (usage: WeeklyUsage, thresholdPercent: number) => {
    const known = dismissal.get();
    if (known === undefined) return true;
    return (
      known !== null && isSamePeriod(known, periodOf(usage)) && thresholdPercent <= known.thresholdPercent
    );
  };
  const warning = deriveCell(
    [weeklyUsage.snapshots, dismissal, seatRequest],
    (): UsageWarning => {
      const usage = usageNow();
      const thresholdPercent = usage && thresholdOf(usage);
      if (!usage || thresholdPercent === undefined) return none;
      const request = seatRequest.get();
      return {
        // A chat's own window would only repeat it.
        isVisible: desktop.popoutAgentId === null && !isDismissed(usage, thresholdPercent),
        thresholdPercent,
        nextResetMs: usage.nextResetMs,
        teamSeat: usage.isTeamSeat
          ? { isRequestSent: request !== null && isSamePeriod(request, periodOf(usage)) }
          : null,
      };
    },
    { name: 'usage-warning' },
  );

  // After a reset within the same week, the thresholds are passed anew.
  const stopWatching = weeklyUsage.snapshots.subscribe(() => {
    const usage = usageNow();
    const known = dismissal.get();
    if (!usage || !known || !isSamePeriod(known, periodOf(usage))) return;
    if (usage.percentUsed >= known.thresholdPercent) return;
    dismissal.set(null);
    slice.clear();
  });

  const report = (action: 'shown' | 'dismissed' | 'clicked') =>
    reports.reportUsageWarning({
      action,
      thresholdPercent: warning.snapshots.get().thresholdPercent,
      policy: 'double',
    });
  const readOnceCounted = createDebouncePolicy({
    name: 'usage-after-send',
    delayMs: COUNTED_AFTER_MS,
    clock,
  }).wrap((account: AbortSignal) => {
    if (!account.aborted) void weeklyUsage.refresh();
  });

  const store: UsageWarningStore = {
    snapshots: warning.snapshots,
    noteShown() {
      const { thresholdPercent, nextResetMs } = warning.snapshots.get();
      const key = `${thresholdPercent} ${nextResetMs}`;
      if (reported.has(key)) return;
      reported.add(key);
      report('shown');
    },
    dismiss() {
      const usage = usageNow();
      const { thresholdPercent, isVisible } = warning.snapshots.get();
      if (!usage || !isVisible) return;
      report('dismissed');
      const next = { thresholdPercent, dismissedAtPercent: usage.percentUsed, ...periodOf(usage) };
      dismissal.set(next);
      slice.write(next);
    },
    noteGetMoreUsage: () => report('clicked'),
    seatRequestRecorder() {
      const usage = usageNow();
      const account = session.accountScope();
      return () => {
        if (usage && !account.aborted) seatRequest.set(periodOf(usage));
      };
    },
    noteSend: () => readOnceCounted(session.accountScope()),
  };

  return {
    store,
    lifecycle: {
      async restore(slot: string | null) {
        const account = session.accountScope();
        const kept = await slice.restore(slot);
        if (!account.aborted) dismissal.set(kept);
      },
      connect: weeklyUsage.load,
      reset() {
        slice.reset();
        dismissal.set(undefined);
        seatRequest.set(null);
        reported.clear();
      },
      dispose() {
        stopWatching();
        readOnceCounted.dispose();
        slice.dispose();
        warning.dispose();
      },
    },
  };
}
