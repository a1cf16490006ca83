import { type WeeklyUsage, weeklyUsage } from '../../../contracts/host/usage.ts';
import type { CellView } from '../../../foundation/resources/cell.ts';
import { type ReadState, shownValue } from '../../../foundation/resources/readState.ts';
import { structuralEquals } from '../../../foundation/resources/structuralEquals.ts';
import { MINUTE_MS } from '../../../foundation/timing/durations.ts';
import { number } from '../../../foundation/validate/namedValidators.ts';
import { type Checked, rpcNullable, rpcObject } from '../../../foundation/validate/rpcValidator.ts';
import { rpcVariants } from '../../../foundation/validate/rpcVariants.ts';
import type { ModuleDeps } from '../clientModule.ts';
import { createPersistedSlice } from '../persistence/persistedSlice.ts';
import { createHostResource } from '../reads/hostReads.ts';
import type { TeamStore } from '../team/team.ts';

const FRESH_MS = 5 * MINUTE_MS;

const keptFor = { selectedTeamId: rpcNullable(number), expiresAtMs: number };

/** `absent`: the host has answered that the account has no measure of its own. */
const cachedUsage = rpcVariants('kind', {
  absent: keptFor,
  present: { ...keptFor, reading: rpcObject({ usage: weeklyUsage, readAtMs: number }) },
});
export type CachedUsageReading = Checked<typeof cachedUsage>;

export function parseUsageReading(value: unknown): WeeklyUsage | null {
  const checked = weeklyUsage.check(value, []);
  return checked.ok ? checked.value : null;
}

export function parseCachedUsageReading(value: unknown): CachedUsageReading | null {
  const checked = cachedUsage.check(value, []);
  return checked.ok ? checked.value : null;
}

/** How much of the week's usage is spent. It outlives a start, so that it can be shown before anything is read. */
export interface WeeklyUsageStore {
  /** `empty` for an account without a measure of its own. */
  snapshots: CellView<ReadState<WeeklyUsage>>;
  /** Reads, unless what is there still holds. */
  load(): void;
  refresh(): Promise<void>;
}

export function createWeeklyUsage(
  deps: Pick<ModuleDeps, 'desktop' | 'registry' | 'clock' | 'reports'> & {
    team: Pick<TeamStore, 'snapshots'>;
  },
) {
  const { desktop, registry, clock, team } = deps;
  const slice = createPersistedSlice({ registry, slice: 'weekly-usage', parse: parseCachedUsageReading });
  /** What is shown, and how long it holds. */
  let shown: CachedUsageReading | null = null;
  const selectedTeamId = () => shownValue(team.snapshots.get())?.selectedTeamId;

  const reading = createHostResource<WeeklyUsage>(deps, {
    domain: 'usage',
    operation: 'getMivrenWeeklyUsage',
    quietRevalidation: { isSameValue: structuralEquals },
    async read(signal) {
      const teamId = selectedTeamId() ?? null;
      const usage = parseUsageReading(await desktop.getMivrenWeeklyUsage());
      if (!signal.aborted) keep(usage, teamId);
      return usage;
    },
  });

  const keep = (usage: WeeklyUsage | null, teamId: number | null) => {
    const readAtMs = clock.now();
    const nextResetMs = usage?.nextResetMs ?? 0;
    const expiresAtMs =
      nextResetMs > readAtMs ? Math.min(readAtMs + FRESH_MS, nextResetMs) : readAtMs + FRESH_MS;
    const kept = { selectedTeamId: teamId, expiresAtMs };
    shown = usage ? { ...kept, kind: 'present', reading: { usage, readAtMs } } : { ...kept, kind: 'absent' };
    slice.write(shown);
  };
  const isFresh = () => shown !== null && clock.now() < shown.expiresAtMs;

  /** Another team has another allowance. */
  const stopWatching = team.snapshots.subscribe(() => {
    const teamId = selectedTeamId();
    if (!shown || teamId === undefined || teamId === shown.selectedTeamId) return;
    shown = null;
    reading.reset();
    void reading.load();
  });

  return {
    snapshots: reading.snapshots,
    load() {
      if (!isFresh()) void reading.refresh();
    },
    refresh: reading.refresh,
    async restore(slot: string | null) {
      const kept = await slice.restore(slot);
      if (!kept || shown || clock.now() >= kept.expiresAtMs) return;
      shown = kept;
      reading.ingest(kept.kind === 'present' ? kept.reading.usage : null);
    },
    noteReconnect: () => void reading.heal(),
    reset() {
      shown = null;
      slice.reset();
      reading.reset();
    },
    dispose() {
      stopWatching();
      slice.dispose();
      reading.dispose();
    },
  };
}
