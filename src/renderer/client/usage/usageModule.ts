import type { AccountUsageSummary, UsageBreakdown } from '../../../contracts/host/usage.ts';
import type { SpendLimit } from '../../../foundation/model/accounts/spendLimit.ts';
import { isUsedUp } from '../../../foundation/model/accounts/usedPercent.ts';
import { type Cell, createCell } from '../../../foundation/resources/cell.ts';
import { shownValue } from '../../../foundation/resources/readState.ts';
import type { Resource } from '../../../foundation/resources/resource.ts';
import { structuralEquals } from '../../../foundation/resources/structuralEquals.ts';
import { atMoment } from '../../../foundation/timing/atMoment.ts';
import { MINUTE_MS } from '../../../foundation/timing/durations.ts';
import { createTimerSlot } from '../../../foundation/timing/timerSlot.ts';
import { withServiceTime } from '../../platform/timing/serviceClock.ts';
import type { ClientModule, ModuleDeps } from '../clientModule.ts';
import { combineLifecycles } from '../lifecycle.ts';
import type { TraysStore } from '../notices/trays.ts';
import { createHostResource, refreshIfRead } from '../reads/hostReads.ts';
import { createKeyedResource, type KeyedResource } from '../reads/keyedResource.ts';
import type { RootPorts } from '../rootPorts.ts';
import type { TeamStore } from '../team/team.ts';
import { failureCodes } from '../transport/failureCodes.ts';
import { type BankedResetStore, createBankedResets } from './bankedResets.ts';
import { createWeeklyUsage, type WeeklyUsageStore } from './weeklyUsage.ts';

/** What the account has used, what it pays for, and what it could. */
export interface UsageSummaryStore
  extends Pick<Resource<AccountUsageSummary>, 'snapshots' | 'load' | 'refresh'> {
  /** The user goes to a web page that may change it: once they are back, it is read again. */
  expectChange(): void;
  /** Shows the limit that was stored, which may be another one than was asked for. */
  setSpendLimit(limit: SpendLimit): Promise<void>;
}

export interface UsageMembers {
  usageSummary: UsageSummaryStore;
  weeklyUsage: WeeklyUsageStore;
  /** What the usage went to, by the team that pays for it; see `usageBreakdownKey`. */
  usageBreakdown: Pick<KeyedResource<UsageBreakdown>, 'snapshotsFor' | 'refresh'>;
  bankedResets: BankedResetStore;
  /** The name or kind of the plan that the user was sent to the usage settings for. */
  suggestedPlan: Cell<string | null>;
}

/** Plans and offers change without the app. */
const FRESH_MS = 5 * MINUTE_MS;
/** By then the week has ended by the backend's clock, too. */
const WEEK_OVER_MS = MINUTE_MS;

const PERSONAL = 'personal';
/** Null for the user's own. */
export const usageBreakdownKey = (enterpriseTeamId: number | null): string =>
  enterpriseTeamId === null ? PERSONAL : String(enterpriseTeamId);

export function createUsageModule(
  deps: ModuleDeps & { team: Pick<TeamStore, 'snapshots'>; trays: Pick<TraysStore, 'noteMoreUsage'> },
): ClientModule<UsageMembers, RootPorts> {
  const { desktop, clock, trays } = deps;
  const summary = createHostResource<AccountUsageSummary>(deps, {
    domain: 'usage',
    operation: 'getMivrenUsageSummary',
    freshMs: FRESH_MS,
    quietRevalidation: { isSameValue: structuralEquals },
    read: () => desktop.getMivrenUsageSummary(),
  });
  const weeklyUsage = createWeeklyUsage(deps);
  const usageBreakdown = createKeyedResource<UsageBreakdown>({
    name: 'usage-breakdown',
    lifetime: 'revalidate',
    clock,
    unavailableCodes: [failureCodes.unavailable],
    read: (key) =>
      desktop.getMivrenUsageBreakdown({ enterpriseTeamId: key === PERSONAL ? null : Number(key) }),
  });
  const suggestedPlan = createCell<string | null>(null, { name: 'suggested-plan' });
  let isChangeExpected = false;

  const reread = () => {
    usageBreakdown.refreshRead();
    return Promise.all([summary.refresh(), weeklyUsage.refresh()]);
  };
  // Else notices would go on about a week that is over.
  const weekEnd = createTimerSlot();
  const stopWatching = weeklyUsage.snapshots.subscribe(() => {
    const endMs = shownValue(weeklyUsage.snapshots.get())?.nextResetMs ?? 0;
    const serviceClock = withServiceTime(clock);
    if (endMs <= serviceClock.now()) return;
    const beginWeek = () => {
      weekEnd.fired();
      void reread();
    };
    weekEnd.arm(atMoment(serviceClock, endMs + WEEK_OVER_MS, beginWeek));
  });
  const bankedResets = createBankedResets({ desktop, usageSummary: summary, rereadUsage: reread });
  let wasUsedUp = false;
  const noteLimit = () => {
    // The notice from which the user spends a saved reset stays until that is done, to say so.
    if (bankedResets.state.get().isPending) return;
    const usage = shownValue(weeklyUsage.snapshots.get());
    const isSpent = usage !== undefined && isUsedUp(usage.percentUsed);
    // Whichever chat is shown: the limit is over in all of them.
    if (usage && wasUsedUp && !isSpent) trays.noteMoreUsage();
    wasUsedUp = isSpent;
  };
  const stopNotingLimit = [weeklyUsage.snapshots, bankedResets.state].map((store) =>
    store.subscribe(noteLimit),
  );

  const usageSummary: UsageSummaryStore = {
    snapshots: summary.snapshots,
    load: summary.load,
    refresh: summary.refresh,
    expectChange() {
      isChangeExpected = true;
    },
    async setSpendLimit(limit) {
      try {
        const spendLimit = await desktop.setMivrenSpendLimit(limit);
        const known = shownValue(summary.snapshots.get());
        if (known) summary.ingest({ ...known, spendLimit });
      } catch (error) {
        await summary.refresh();
        const now = summary.snapshots.get();
        const isStored = now.status === 'ready' && structuralEquals(now.value.spendLimit, limit);
        // Perhaps only the answer was lost.
        if (!isStored) throw error;
      }
      // What is left of it, and what may be bought, follows from the limit.
      void summary.refresh();
    },
  };

  return {
    members: { usageSummary, weeklyUsage, usageBreakdown, bankedResets, suggestedPlan },
    ports: {
      noteTeamChanged() {
        refreshIfRead(summary);
        usageBreakdown.forget(PERSONAL);
      },
      noteEveryFocus() {
        if (!isChangeExpected) return weeklyUsage.load();
        isChangeExpected = false;
        void reread();
      },
    },
    lifecycle: combineLifecycles(
      {
        reset() {
          isChangeExpected = false;
          suggestedPlan.set(null);
          weekEnd.clear();
          summary.reset();
        },
        dispose() {
          stopWatching();
          for (const stop of stopNotingLimit) stop();
          weekEnd.dispose();
          summary.dispose();
        },
        noteReconnect: () => void summary.heal(),
      },
      weeklyUsage,
      usageBreakdown,
      bankedResets,
    ),
  };
}
