import { type CloudAgentInfo, cloudAgentInfo } from '../../../contracts/coordinator/cloudAgents.ts';
import { structuralEquals } from '../../../foundation/resources/structuralEquals.ts';
import { createDebouncePolicy } from '../../../foundation/timing/debounce.ts';
import { isNonEmptyText } from '../../../foundation/validate/bounded.ts';
import { isUnknownRecord } from '../../../foundation/validate/records.ts';
import type { ModuleDeps } from '../clientModule.ts';
import { createPersistedSlice } from '../persistence/persistedSlice.ts';

export interface StoredInfo {
  bcId: string;
  info: CloudAgentInfo;
  persistedAt: number;
}

const MOST_ENTRIES = 100;
const WRITE_DELAY_MS = 2000;

/** Lists of files are never stored. */
const storable = (info: CloudAgentInfo): CloudAgentInfo => ({ ...info, files: { kind: 'skipped' } });

/** The first entry of each run counts, and an unreadable one is left out. */
export function parseStoredInfos(value: unknown): { entries: readonly StoredInfo[] } | null {
  if (!isUnknownRecord(value) || !Array.isArray(value.entries)) return null;
  const byId = new Map<string, StoredInfo>();
  for (const { bcId, info, persistedAt } of value.entries.filter(isUnknownRecord)) {
    const read = cloudAgentInfo.check(info, []);
    if (!isNonEmptyText(bcId) || byId.has(bcId) || !read.ok || read.value.bcId !== bcId) continue;
    if (typeof persistedAt === 'number' && Number.isFinite(persistedAt))
      byId.set(bcId, { bcId, info: storable(read.value), persistedAt });
  }
  return { entries: [...byId.values()] };
}

export type CloudAgentInfoCache = ReturnType<typeof createCloudAgentInfoCache>;

/** How each run stood when it was last read, newest first, so that its card shows that from the start. */
export function createCloudAgentInfoCache({ registry, clock }: Pick<ModuleDeps, 'registry' | 'clock'>) {
  const slice = createPersistedSlice({ registry, slice: 'cloud-agents', parse: parseStoredInfos });
  let entries: readonly StoredInfo[] = [];
  const policy = createDebouncePolicy({ name: 'cloud-agents-cache', delayMs: WRITE_DELAY_MS, clock });
  const write = () => slice.write({ entries });
  let writeSoon = policy.wrap(write);
  return {
    find: (bcId: string): CloudAgentInfo | undefined => entries.find((entry) => entry.bcId === bcId)?.info,
    note(info: CloudAgentInfo): void {
      const { bcId } = info;
      const kept = storable(info);
      const before = entries.find((entry) => entry.bcId === bcId);
      if (structuralEquals(before?.info, kept)) return;
      const others = entries.filter((entry) => entry !== before);
      entries = [{ bcId, info: kept, persistedAt: clock.now() }, ...others].slice(0, MOST_ENTRIES);
      writeSoon();
    },
    async restore(accountSlot: string | null): Promise<void> {
      const stored = await slice.restore(accountSlot);
      const known = new Set(entries.map(({ bcId }) => bcId));
      if (stored) entries = [...entries, ...stored.entries.filter(({ bcId }) => !known.has(bcId))];
    },
    reset() {
      writeSoon.dispose();
      writeSoon = policy.wrap(write);
      slice.reset();
      entries = [];
    },
    dispose() {
      writeSoon.dispose();
      slice.dispose();
    },
  };
}
