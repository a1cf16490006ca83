import type { ServerAgentState } from '../../../contracts/coordinator/pageEvents.ts';
import type { Cell } from '../../../foundation/resources/cell.ts';
import type { ResyncHooks } from '../box/reconciliation.ts';
import type { ModuleDeps } from '../clientModule.ts';
import { withdrawnLiveState } from '../../../contracts/coordinator/withdrawnLiveState.ts';
import { type AgentRow, isServerHosted } from './agentRow.ts';
import { createAvatarCache } from './avatarCache.ts';
import { type BoxRoster, createBoxRoster } from './boxRoster.ts';
import { createDepartures } from './departures.ts';
import { type ActivityOverlay, nextActivityOverlay } from './liveOverlay.ts';
import { createOpenTeamKeeper, type OpenTeam } from './openTeam.ts';
import { createRosterFold } from './publishRoster.ts';
import type { RosterContext } from './rosterContext.ts';
import { type RosterSnapshot, rosterSnapshotOf, type SourceViews } from './rosterSnapshot.ts';
import { createRosterWrites, type RosterWrites } from './rosterWrites.ts';
import { createServerHiddenTracker } from './serverHidden.ts';
import { createServerRosterReader, type ServerListing } from './serverRoster.ts';
import type { InPlaceShare } from './sharing.ts';
import { createTeamList } from './teamList.ts';

/** What the client tells the roster. */
export interface RosterNotices extends Pick<BoxRoster, 'ingestAgentsEvent' | 'ingestSeed'> {
  ingestActivity(state: ServerAgentState): void;
  /** The coordinator is gone, so nobody would say that a Bot has stopped. */
  withdrawLiveStates(): void;
  noteOpenTeam(team: OpenTeam): Promise<void>;
  noteServerRosterChanged(change: { jitterTeamAgentRefetch: boolean }): void;
  refreshTeamAgentsUnlessReadSince(sinceMs: number): void;
  noteTeamGateChanged(): void;
  /** Reads again what has failed. */
  heal(): void;
  /** Reads everything again, and leaves a sleeping box asleep. */
  refresh(): void;
  /** The user's own "Try again", which wakes a sleeping box. */
  retry(): void;
  restore(accountSlot: string | null): Promise<void>;
  /** The window closes: what box and backend haven't been told yet is stored for the next start. */
  keepUnsent(): Promise<void>;
  connect(): void;
  noteReconnect(): void;
}

export interface AccountRoster {
  operations: RosterNotices & RosterWrites;
  scope: AbortSignal;
  departedNameOf(id: string): string | null;
  isDeletedHere(id: string): boolean;
  dispose(): void;
}

export interface AccountRosterDeps extends Pick<ModuleDeps, 'source' | 'desktop' | 'registry' | 'clock'> {
  isTeamGateOff(): boolean;
  resyncHooks?: ResyncHooks;
  /** Every member of a team hears of a change at the same moment. */
  teamAgentEventRefetchJitterMs?(): number;
  inPlaceShares: Cell<ReadonlyMap<string, InPlaceShare>>;
  onPublish(snapshot: RosterSnapshot): void;
  onDeleted(ids: readonly string[]): void;
}

const noRows: ReadonlyMap<string, never> = new Map<string, never>();
const rowsOf = (listing: ServerListing) => (listing.kind === 'listed' ? listing.rows : noRows);

/**
 * The roster of one account. It keeps its sources apart (box, server, team list, the last run's copy, rows made
 * here) and folds them anew whenever one changes. All of its state ends with the account: once it is disposed,
 * nothing that was under way publishes or reads.
 */
export function createAccountRoster(deps: AccountRosterDeps): AccountRoster {
  const { source, desktop, registry, clock } = deps;
  const life = new AbortController();
  const seeds = new Map<string, AgentRow>();
  const activity = new Map<string, ActivityOverlay>();
  const serverHidden = createServerHiddenTracker();
  const departures = createDepartures(() => clock.monotonicNow());
  const avatars = createAvatarCache(registry);
  const folding = createRosterFold(avatars);
  let shown: ReadonlyMap<string, AgentRow> = noRows;
  let isConnected = false;
  let confirmedFetches = 0;

  const whenConnected =
    <Args extends unknown[]>(read: (...args: Args) => void) =>
    (...args: Args) => {
      if (isConnected) read(...args);
    };

  const box = createBoxRoster({
    source,
    clock,
    resyncHooks: deps.resyncHooks,
    onChange({ isWhole }) {
      const sendLeft = isWhole ? local.unsent.box.takeLeft() : null;
      if (isWhole) noteWholeRoster();
      publish();
      if (isWhole) local.resendHeld(() => true);
      sendLeft?.();
    },
  });
  const server = createServerRosterReader({
    desktop,
    clock,
    fallbackOf: (id) => seeds.get(id) ?? shown.get(id),
    onChange(listed) {
      const sendLeft = listed ? local.unsent.server.takeLeft() : null;
      if (listed) {
        departures.releaseListed(listed.keys(), 'server-roster');
        noteWholeRoster();
      }
      publish();
      if (listed) local.resendHeld((id) => listed.has(id));
      sendLeft?.();
    },
  });
  const team = createTeamList({
    desktop,
    clock,
    departures,
    isGateOff: deps.isTeamGateOff,
    onChange(listed) {
      if (listed) local.sharing.releaseListed(listed);
      publish();
      if (listed) local.resendHidden((id) => listed.has(id));
    },
  });
  const refreshServerRoster = whenConnected(() => server.read('refresh'));
  const refreshTeamAgents = whenConnected(team.readAnew);

  const openTeam = createOpenTeamKeeper({
    registry,
    clock,
    onKeyed(how) {
      if (how === 'switch') leaveTeam();
      refreshServerRoster();
      refreshTeamAgents();
      publish();
    },
    onRestored(rows) {
      serverHidden.restore(rows);
      publish();
    },
  });

  const context: RosterContext = {
    source,
    desktop,
    clock,
    scope: life.signal,
    shownRows: () => shown,
    rowOf: (id) => shown.get(id),
    listedRow: folding.listedRow,
    changedAt: folding.changedAt,
    publish,
    refreshServerRoster,
    refreshTeamAgents,
  };
  const local = createRosterWrites(context, {
    registry,
    seeds,
    serverHidden,
    inPlaceShares: deps.inPlaceShares,
    setViewerCanManage: team.setViewerCanManage,
    onDeleted(ids) {
      for (const id of ids) {
        departures.note(id);
        seeds.delete(id);
        activity.delete(id);
        avatars.forget(id);
      }
      deps.onDeleted(ids);
    },
  });

  function noteWholeRoster() {
    confirmedFetches++;
    local.voices.promote(box.view().rows, rowsOf(server.view().listing));
  }

  function leaveTeam() {
    const { rows } = box.view();
    for (const id of activity.keys()) if (!rows.has(id)) activity.delete(id);
    for (const [id, seed] of seeds) if (isServerHosted(seed)) seeds.delete(id);
    server.holdPreviousTeam();
    team.drop();
  }

  /** Ends the creations and deletions that the Bot's own source has caught up with. */
  function releaseCaughtUp(views: SourceViews) {
    const { listing } = views.server;
    const ownListOf = (isTemporal: boolean) => {
      if (isTemporal && listing.kind !== 'disabled') return listing.kind === 'listed' ? listing.rows : null;
      return views.box.isComplete ? views.box.rows : null;
    };
    for (const [id, seed] of seeds) if (ownListOf(isServerHosted(seed))?.has(id)) seeds.delete(id);
    local.deletions.releaseUnlisted((id, isTemporal) => ownListOf(isTemporal)?.has(id) === false);
  }

  const isDeletedHere = (id: string) => local.deletions.isPending(id) || departures.wasDeleted(id);
  const isGone = ({ id, viewerIsOwner }: AgentRow) =>
    isDeletedHere(id) || (viewerIsOwner === false && departures.has(id));

  function publish() {
    if (life.signal.aborted) return;
    const views = { box: box.view(), server: server.view(), team: team.view() };
    releaseCaughtUp(views);
    const serverRows = rowsOf(views.server.listing);
    const teamAgents = views.team.listing ?? noRows;
    const saved = openTeam.savedRows();
    const folded = folding.fold({
      ids: [views.box.rows, serverRows, seeds, saved, teamAgents].map((rows) => rows.keys()),
      sourcesOf: (id) => ({
        box: views.box.rows.get(id),
        server: serverRows.get(id),
        team: teamAgents.get(id),
        seed: seeds.get(id),
        saved: saved.get(id),
        activity: activity.get(id),
        hidden: serverHidden.get(id),
        hasBoxAnswered: views.box.isComplete,
        hasTeamAnswered: views.team.listing !== null,
        serverState: views.server.listing.kind,
      }),
      isGone,
      layers: local.layers,
    });
    shown = folded.agentsById;
    if (isConnected) openTeam.keep(folded.rows);
    deps.onPublish(rosterSnapshotOf(folded, views, confirmedFetches));
  }

  const readAll = (demand: 'person' | 'background') => {
    box.read(demand);
    server.read('retry-on-failure');
    team.read();
  };

  const notices: RosterNotices = {
    ingestAgentsEvent(event) {
      box.ingestAgentsEvent(event);
      if (isConnected && event.kind === 'agents') team.read();
    },
    ingestSeed: box.ingestSeed,
    ingestActivity(state) {
      activity.set(state.agentId, nextActivityOverlay(activity.get(state.agentId), state));
      if (state.client) serverHidden.ingest(state.agentId, state.client);
      publish();
    },
    withdrawLiveStates() {
      for (const [id, overlay] of activity)
        if (overlay.live) activity.set(id, { ...overlay, live: withdrawnLiveState(overlay.live) });
      publish();
    },
    noteOpenTeam: openTeam.noteOpenTeam,
    noteServerRosterChanged({ jitterTeamAgentRefetch }) {
      refreshServerRoster();
      refreshTeamAgents(jitterTeamAgentRefetch ? deps.teamAgentEventRefetchJitterMs?.() : 0);
    },
    refreshTeamAgentsUnlessReadSince: whenConnected(team.readUnlessReadSince),
    noteTeamGateChanged: whenConnected(team.read),
    heal: whenConnected(() => {
      if (box.view().failure) box.read('background');
      if (server.view().error) server.reread();
      if (team.view().failure) team.read();
    }),
    refresh: whenConnected(() => readAll('background')),
    retry: whenConnected(() => readAll('person')),
    async restore(accountSlot) {
      if (accountSlot === null) return;
      // The saved rows name their pictures, so those come first.
      await Promise.all(
        [avatars, local.unsent.box, local.unsent.server].map((part) => part.restore(accountSlot)),
      );
      if (!life.signal.aborted) await openTeam.restore(accountSlot);
    },
    async keepUnsent() {
      await Promise.all([local.unsent.box.keep(), local.unsent.server.keep()]);
    },
    connect() {
      isConnected = true;
      readAll('background');
    },
    noteReconnect: whenConnected(() => {
      box.noteReconnect();
      server.read('refresh');
      team.read();
    }),
  };

  return {
    operations: { ...notices, ...local.writes },
    scope: life.signal,
    departedNameOf: departures.nameOf,
    isDeletedHere,
    dispose() {
      life.abort();
      isConnected = false;
      shown = noRows;
      for (const part of [box, server, team, openTeam, avatars]) part.dispose();
    },
  };
}
