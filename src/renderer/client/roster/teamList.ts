import type { TeamAgent } from '../../../contracts/host/serverRoster.ts';
import type { Clock, Handle } from '../../../foundation/clock.ts';
import { ClientError, type ClientFailure } from '../../../foundation/resources/clientFailure.ts';
import { createDelayPolicy } from '../../../foundation/timing/delay.ts';
import { createLatestReader } from '../reads/readLatest.ts';
import type { DesktopClient } from '../transport/desktopClient.ts';
import type { Departures } from './departures.ts';
import { createReadRetry } from './readRetry.ts';

export type TeamListing = ReadonlyMap<string, TeamAgent>;

export interface TeamListView {
  /** Null until it was read. With team Bots turned off it is empty. */
  listing: TeamListing | null;
  failure: ClientFailure | null;
  /** Also true while a read waits for its delay, since it may have cancelled one in flight. */
  isFetching: boolean;
}

/** The Bots of the open team that the user may see. */
export interface TeamList {
  view(): TeamListView;
  read(): void;
  /** Reads again, since something has changed that a read in flight may not know. */
  readAnew(delayMs?: number): void;
  readUnlessReadSince(sinceMs: number): void;
  setViewerCanManage(id: string, viewerCanManage: boolean): void;
  /** Forgets the list, for another team. The Bots on it don't count as departed. */
  drop(): void;
  dispose(): void;
}

export interface TeamListDeps {
  desktop: Pick<DesktopClient, 'listOrvoBotTeamAgents'>;
  clock: Clock;
  departures: Departures;
  /** Whether the feature is off for sure. */
  isGateOff(): boolean;
  /** `listed`: a listing that was just installed. */
  onChange(listed?: TeamListing): void;
}

const noBots: TeamListing = new Map();

export function createTeamList({ desktop, clock, departures, isGateOff, onChange }: TeamListDeps): TeamList {
  let listing: TeamListing | null = null;
  let failure: ClientFailure | null = null;
  let pendingRead: Handle | null = null;

  /** Not every listing says who may manage a Bot. */
  const withKnownRight = (record: TeamAgent): TeamAgent => {
    const viewerCanManage = record.viewerCanManage ?? listing?.get(record.agentId)?.viewerCanManage;
    return viewerCanManage === undefined ? record : { ...record, viewerCanManage };
  };

  const reader = createLatestReader({
    clock,
    read: () => desktop.listOrvoBotTeamAgents(),
    install(records) {
      const next = new Map(records.map((record) => [record.agentId, withKnownRight(record)]));
      departures.releaseListed(next.keys(), 'team-list');
      for (const [id, { name }] of listing ?? []) if (!next.has(id)) departures.noteUntilTeamListed(id, name);
      listing = next;
      failure = null;
      changed(next);
    },
    installFailure(error) {
      if (!(error instanceof ClientError)) throw error;
      failure = error.failure;
      changed();
    },
  });
  const backoff = createReadRetry('team-list-retry', clock, {
    failure: () => (isGateOff() ? null : failure),
    isInFlight: () => reader.isInFlight,
    retry: read,
  });

  function changed(listed?: TeamListing) {
    backoff.evaluate();
    onChange(listed);
  }
  function read() {
    if (!isGateOff()) void reader.run();
    changed();
  }
  const cancelPendingRead = () => {
    pendingRead?.dispose();
    pendingRead = null;
  };
  const readAnew = (delayMs = 0) => {
    reader.supersede();
    if (delayMs > 0) {
      pendingRead ??= createDelayPolicy({ name: 'team-list-read', delayMs, clock }).arm(() => readAnew());
      return changed();
    }
    cancelPendingRead();
    read();
  };

  return {
    view: () =>
      isGateOff()
        ? { listing: noBots, failure: null, isFetching: false }
        : { listing, failure, isFetching: reader.isInFlight || pendingRead !== null },
    read,
    readAnew,
    readUnlessReadSince(sinceMs) {
      if (reader.readAtMs === null || reader.readAtMs <= sinceMs) read();
    },
    setViewerCanManage(id, viewerCanManage) {
      const record = listing?.get(id);
      if (!record) return;
      listing = new Map(listing).set(id, { ...record, viewerCanManage });
      changed();
    },
    drop() {
      reader.supersede();
      listing = null;
      failure = null;
    },
    dispose() {
      cancelPendingRead();
      reader.dispose();
      backoff.dispose();
    },
  };
}
