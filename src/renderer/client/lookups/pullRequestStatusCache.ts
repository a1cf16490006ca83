import { PULL_REQUEST_STATUSES, type PullRequestStatus } from '../../../contracts/host/pullRequestStatus.ts';
import { type CellView, createCell } from '../../../foundation/resources/cell.ts';
import { isNonEmptyText } from '../../../foundation/validate/bounded.ts';
import { isOneOf, isUnknownRecord } from '../../../foundation/validate/records.ts';
import type { ModuleDeps } from '../clientModule.ts';
import { createPersistedSlice } from '../persistence/persistedSlice.ts';

export interface StoredStatus extends PullRequestStatus {
  url: string;
  persistedAt: number;
}

const MOST_ENTRIES = 200;

export function parseStoredStatuses(value: unknown): { entries: StoredStatus[] } | null {
  if (!isUnknownRecord(value) || !Array.isArray(value.entries)) return null;
  const byUrl = new Map<string, StoredStatus>();
  for (const { url, title, status, persistedAt } of value.entries.filter(isUnknownRecord)) {
    if (
      !isNonEmptyText(url) ||
      !isNonEmptyText(title) ||
      !isOneOf(PULL_REQUEST_STATUSES, status) ||
      byUrl.has(url)
    )
      continue;
    if (typeof persistedAt === 'number' && Number.isFinite(persistedAt))
      byUrl.set(url, { url, title, status, persistedAt });
  }
  return { entries: [...byUrl.values()] };
}

export type PullRequestStatusCache = ReturnType<typeof createPullRequestStatusCache>;

/** What was last known of each pull request, newest first, so that its link shows that from the start. */
export function createPullRequestStatusCache({ registry, clock }: Pick<ModuleDeps, 'registry' | 'clock'>) {
  const slice = createPersistedSlice({ registry, slice: 'pull-requests', parse: parseStoredStatuses });
  const cell = createCell<readonly StoredStatus[]>([], { name: 'stellunPrStatuses' });
  const entries: CellView<readonly StoredStatus[]> = cell;
  return {
    entries,
    note(url: string, { title, status }: PullRequestStatus): void {
      const before = cell.get().find((entry) => entry.url === url);
      if (before?.title === title && before.status === status) return;
      const others = cell.get().filter((entry) => entry !== before);
      const next = [{ url, title, status, persistedAt: clock.now() }, ...others].slice(0, MOST_ENTRIES);
      cell.set(next);
      slice.write({ entries: next });
    },
    async restore(accountSlot: string | null): Promise<void> {
      const stored = await slice.restore(accountSlot);
      if (!stored) return;
      cell.update((newer) => [
        ...newer,
        ...stored.entries.filter(({ url }) => !newer.some((entry) => entry.url === url)),
      ]);
    },
    reset() {
      slice.reset();
      cell.set([]);
    },
    dispose: slice.dispose,
  };
}
