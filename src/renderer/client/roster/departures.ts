/** A listing that was on its way, or a cache behind it, may name a deleted Bot for this long. */
const STALE_LISTING_MS = 60_000;

interface Departure {
  atMs: number;
  name: string | null;
  isUntilTeamListed: boolean;
}

/** Bots that have gone, and that an outdated source must not bring back. */
export interface Departures {
  /** Notes that the Bot was deleted here. */
  note(id: string): void;
  /** The team list no longer has it. */
  noteUntilTeamListed(id: string, name: string | null): void;
  has(id: string): boolean;
  wasDeleted(id: string): boolean;
  nameOf(id: string): string | null;
  releaseListed(ids: Iterable<string>, source: 'server-roster' | 'team-list'): void;
}

export function createDepartures(nowMs: () => number): Departures {
  const records = new Map<string, Departure>();
  return {
    note(id) {
      const known = records.get(id);
      if (!known?.isUntilTeamListed)
        records.set(id, { atMs: nowMs(), name: known?.name ?? null, isUntilTeamListed: false });
    },
    noteUntilTeamListed: (id, name) =>
      void records.set(id, { atMs: -Infinity, name, isUntilTeamListed: true }),
    has: (id) => records.has(id),
    wasDeleted: (id) => records.get(id)?.isUntilTeamListed === false,
    nameOf: (id) => records.get(id)?.name ?? null,
    releaseListed(ids, source) {
      for (const id of ids) {
        const record = records.get(id);
        if (!record) continue;
        const isOver = record.isUntilTeamListed
          ? source === 'team-list'
          : nowMs() - record.atMs >= STALE_LISTING_MS;
        if (isOver) records.delete(id);
      }
    },
  };
}
