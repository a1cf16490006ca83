import type { LibraryDocs, LibraryTeamPages } from '../../../contracts/host/library.ts';
import { type CellView, createCell } from '../../../foundation/resources/cell.ts';
import { type ReadState, shownValue } from '../../../foundation/resources/readState.ts';
import { structuralEquals } from '../../../foundation/resources/structuralEquals.ts';
import type { ClientSession } from '../clientModule.ts';
import { createHostResource, type HostReadDeps } from '../reads/hostReads.ts';
import { createStoresByKey } from '../lookups/storesByKey.ts';

type LibraryDeps = HostReadDeps & { session: Pick<ClientSession, 'accountSlot'> };

/** One Bot's list. */
export interface LibraryStore<T> {
  snapshots: CellView<ReadState<T>>;
  refresh(): Promise<void>;
  /** To be held while the list is shown. Returns the release. */
  retain(): () => void;
}

const withoutBot: LibraryStore<never> = {
  snapshots: createCell<ReadState<never>>({ status: 'empty' }),
  refresh: async () => {},
  retain: () => () => {},
};

const keyOf = ({ session }: LibraryDeps, agentId: string) => `${session.accountSlot.get() ?? ''}\n${agentId}`;

function createDocsStore(deps: LibraryDeps, agentId: string) {
  let [watchers, readsInFlight, writtenMidRead] = [0, 0, false];
  const resource = createHostResource<LibraryDocs>(deps, {
    domain: 'media',
    operation: 'listLibraryDocs',
    quietRevalidation: { isSameValue: (a, b) => structuralEquals(a.docs, b.docs) },
    async read(signal) {
      readsInFlight++;
      try {
        return await deps.desktop.listLibraryDocs({ agentId }, { signal });
      } finally {
        readsInFlight--;
      }
    },
  });
  // The host shares a listing in flight, so asking again before it ends would give the old one.
  resource.onSettle(() => {
    if (!writtenMidRead) return;
    writtenMidRead = false;
    void resource.refresh();
  });
  return {
    snapshots: resource.snapshots,
    refresh: resource.refresh,
    retain() {
      let isHeld = true;
      watchers++;
      void resource.refresh();
      return () => {
        if (isHeld) watchers--;
        isHeld = false;
      };
    },
    noteWritten() {
      if (watchers === 0) return;
      if (readsInFlight > 0) writtenMidRead = true;
      else void resource.refresh();
    },
    reset() {
      writtenMidRead = false;
      resource.reset();
    },
    dispose: resource.dispose,
  };
}

/** The documents in other services that a Bot has touched. */
export function createLibraryDocs(deps: LibraryDeps) {
  const stores = createStoresByKey<ReturnType<typeof createDocsStore>>();
  return {
    ...stores.lifecycle,
    noteReconnect: () => stores.all().forEach((store) => store.noteWritten()),
    storeFor: (bot: { agentId: string } | null): LibraryStore<LibraryDocs> =>
      bot ? stores.obtain(keyOf(deps, bot.agentId), () => createDocsStore(deps, bot.agentId)) : withoutBot,
    noteWritten: (agentId: string) => stores.peek(keyOf(deps, agentId))?.noteWritten(),
  };
}

const TEAM_PAGES_FRESH_MS = 60_000;

function createTeamPagesStore(deps: LibraryDeps, agentId: string) {
  const resource = createHostResource<LibraryTeamPages>(deps, {
    domain: 'media',
    operation: 'listLibraryTeamPages',
    freshMs: TEAM_PAGES_FRESH_MS,
    quietRevalidation: {
      isSameValue: (a, b) => structuralEquals({ ...a, listedAtMs: 0 }, { ...b, listedAtMs: 0 }),
    },
    read: (signal) => deps.desktop.listLibraryTeamPages({ agentId }, { signal }),
  });
  const { snapshots, refresh, reset, dispose } = resource;
  let watchers = 0;
  return {
    snapshots,
    refresh,
    retain() {
      watchers++;
      if (shownValue(snapshots.get())?.isDegraded) resource.expire();
      void resource.load();
      let isHeld = true;
      return () => {
        if (isHeld) watchers--;
        isHeld = false;
      };
    },
    noteTeamChanged() {
      reset();
      if (watchers > 0) void resource.load();
    },
    reset,
    dispose,
  };
}

/** The pages that teammates have shared with a team's Bot. */
export function createLibraryTeamPages(deps: LibraryDeps) {
  const stores = createStoresByKey<ReturnType<typeof createTeamPagesStore>>();
  return {
    ...stores.lifecycle,
    storeFor: (bot: { agentId: string } | null): LibraryStore<LibraryTeamPages> =>
      bot
        ? stores.obtain(keyOf(deps, bot.agentId), () => createTeamPagesStore(deps, bot.agentId))
        : withoutBot,
    /** What one team shares is nothing to another. */
    noteTeamChanged() {
      for (const store of stores.all()) store.noteTeamChanged();
    },
  };
}
