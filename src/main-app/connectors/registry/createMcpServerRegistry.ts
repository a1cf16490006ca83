import { Code } from '@connectrpc/connect';
import type {
  BotMcpServers,
  McpListingState,
  RemoveServerOutcome,
} from '../../../contracts/host/connectors.ts';
import type { Clock } from '../../../foundation/clock.ts';
import { EdgeCallFailure } from '../../../foundation/edge/edgeCallFailure.ts';
import { orvoIdentifierOf, orvoServerId, SHAREPOINT_IDENTIFIERS } from '../../../foundation/mcp/serverIds.ts';
import { areJsonValuesEqual } from '../../../foundation/validate/json.ts';
import { createDeadlinePolicy, DeadlineExceededError } from '../../../foundation/timing/deadline.ts';
import { createRetryPolicy } from '../../../foundation/timing/retry.ts';
import type { RemovedServer } from '../manager/mcpManager.ts';
import { identifiersOf } from '../tools/discovery.ts';
import type { McpToolHub } from '../tools/toolHub.ts';
import { AccountChangedFailure } from '../../accounts/backend/accountClients.ts';
import { isConnectError } from '../../accounts/backend/connectErrors.ts';
import { reportMcpFailure } from '../reportMcpFailure.ts';
import type { AccountServers } from './accountServers.ts';
import type { CredentialChanges } from './credentialChanges.ts';
import type { AccountDisplayConfig, McpDisplayServer } from './displayServer.ts';
import type { DisplayListing } from './displayListing.ts';
import type { BackendOutcome, ListingCache } from './listingCache.ts';
import type { ListingCaller, ReportListing } from './listingReports.ts';
import type { McpServerRegistry } from './mcpServerRegistry.ts';
import type { createSignInStates } from './signInStates.ts';
import type { createSummaries } from './summaries.ts';
import type { McpAccountWriter } from './writes/accountWriter.ts';
import { withoutServer, withServers } from './writes/configEdits.ts';
import type { createPluginWrites } from './writes/pluginWrites.ts';

export interface RegistryDeps {
  accountServers: AccountServers;
  listings: ListingCache;
  signInStates: ReturnType<typeof createSignInStates>;
  summaries: ReturnType<typeof createSummaries>;
  display: DisplayListing;
  hub: Pick<McpToolHub, 'expireListing' | 'emptyBox' | 'noteBoxConnected'>;
  writer: McpAccountWriter;
  plugins: ReturnType<typeof createPluginWrites>;
  forgetServer(server: RemovedServer): void;
  credentials: CredentialChanges;
  reportListing: ReportListing;
  clock: Clock;
}

/** Pages that come one after the other needn't have every server asked again. */
const RECENT_MS = 10_000;
/** How long a user who has just added a server waits to see whether it works. */
const STATUS_WAIT_MS = 4000;
/** How long a page waits for the newest rows while it could show older ones. */
const DISPLAY_WAIT_MS = 20;

/** Retries for some minutes. After that, the next page that looks asks again. */
const RECOVERY = { name: 'mcp-listing-recovery', initialDelayMs: 2000, maxDelayMs: 60_000, maxAttempts: 8 };

/** After these, asking again changes nothing. */
const REFUSALS = [Code.PermissionDenied, Code.Unauthenticated, Code.Unimplemented, Code.InvalidArgument];

const SHAREPOINT_ROWS: ReadonlyMap<string, McpDisplayServer> = new Map(
  Object.values(SHAREPOINT_IDENTIFIERS).map((serverIdentifier) => {
    const id = orvoServerId(serverIdentifier);
    const row: McpDisplayServer = {
      id,
      name: 'SharePoint',
      serverIdentifier,
      isTeamServer: true,
      disabledByTeamAdminPolicy: false,
      servedBy: 'orvo',
    };
    return [id, row];
  }),
);

const refuse = (detail: string) => new EdgeCallFailure({ code: 'mcp-server/refused', detail });

export function createMcpServerRegistry(deps: RegistryDeps): McpServerRegistry {
  const { accountServers, listings, signInStates, summaries, display, hub, writer, plugins } = deps;
  const statusListingDeadline = createDeadlinePolicy({
    name: 'mcp-status-listing',
    timeoutMs: STATUS_WAIT_MS,
    clock: deps.clock,
  });

  const displayDeadline = createDeadlinePolicy({
    name: 'mcp-display-rows',
    timeoutMs: DISPLAY_WAIT_MS,
    clock: deps.clock,
  });

  /** Undefined when a bounded wait runs out. */
  async function readBackend(
    servers: readonly string[],
    caller: ListingCaller,
    { windowMs = RECENT_MS, isBounded = false } = {},
  ): Promise<BackendOutcome | void> {
    const startedMs = deps.clock.monotonicNow();
    const source = listings.isRecent(servers, windowMs) ? 'recent' : 'new';
    const listed = listings.joinBackend(servers, windowMs);
    const outcome = await (isBounded
      ? statusListingDeadline.run(() => listed).catch(ignoreDeadline)
      : listed);
    // Without servers, nobody is asked.
    if (servers.length > 0)
      deps.reportListing({
        stage: 'backend_read',
        caller,
        serverCount: servers.length,
        source,
        isBounded,
        outcome: outcome ? (outcome.kind === 'failed' ? 'error' : 'ok') : 'deadline',
        durationMs: deps.clock.monotonicNow() - startedMs,
      });
    return outcome;
  }

  const recoveryRetries = createRetryPolicy({
    ...RECOVERY,
    shouldRetry: (error) => !(error instanceof AccountChangedFailure) && !isConnectError(error, ...REFUSALS),
    clock: deps.clock,
  });
  let recovery: Promise<void> | null = null;

  /** What couldn't be read is asked for again, and pages hear once it is there: none of them would ask by itself. */
  const recover = () => {
    recovery ??= recoveryRetries
      .runWithRetry(async () => {
        const { remote } = identifiersOf(await accountServers.read());
        const outcome = await readBackend(remote, 'recovery', { windowMs: 0 });
        if (outcome?.kind === 'failed') throw outcome.error;
        display.noteRowsChanged();
      })
      .catch((error: unknown) => reportMcpFailure('listing-recovery', error))
      .finally(() => {
        recovery = null;
      });
  };

  /** Without the backend, the rows that were there stay in sight. */
  const orLastKnown = (
    read: Promise<AccountDisplayConfig>,
    ifNone?: AccountDisplayConfig,
  ): Promise<AccountDisplayConfig> =>
    read.catch((error: unknown) => {
      const last = accountServers.last() ?? ifNone;
      if (!last || error instanceof AccountChangedFailure) throw error;
      reportMcpFailure('account-servers', error);
      recover();
      return last;
    });
  const readVisibleDisplayServers = () => orLastKnown(accountServers.read());

  const noteSettled = () => {
    const config = accountServers.last();
    if (config) display.noteSettled(summaries.stateOf(config));
  };

  /** Asks backend and box, each for itself, and tells the pages as soon as one has answered. */
  function settle(
    config: AccountDisplayConfig,
    { caller = 'display', windowMs = RECENT_MS }: { caller?: ListingCaller; windowMs?: number } = {},
  ) {
    const { remote, commands } = identifiersOf(config);
    const fromBackend = Promise.all([
      readBackend(remote, caller, { windowMs }),
      signInStates.read(config.servers),
    ]).then(([outcome]) => {
      noteSettled();
      if (outcome?.kind === 'failed') recover();
    });
    const fromBox =
      commands.length > 0 ? listings.listBox(commands, windowMs).then(noteSettled) : hub.emptyBox();
    return { fromBackend, fromBox, all: Promise.all([fromBackend, fromBox]).then(() => {}) };
  }

  /** A slow backend holds up no page that can show what was there. */
  async function readRowsAtOnce(): Promise<AccountDisplayConfig> {
    const known = accountServers.last();
    const fresh = readVisibleDisplayServers();
    if (!known || accountServers.isOutdated()) return fresh;
    const soon = await displayDeadline.run(() => fresh).catch(ignoreDeadline);
    if (soon) return soon;
    fresh
      .then((config) => {
        if (!areJsonValuesEqual(config, known)) display.noteRowsChanged();
      })
      .catch((error: unknown) => reportMcpFailure('account-servers', error));
    return known;
  }

  async function listServersForDisplay(): Promise<McpListingState> {
    display.beginRead();
    let state: McpListingState | null = null;
    try {
      const config = await readRowsAtOnce();
      state = summaries.stateOf(config);
      void settle(config);
      return state;
    } finally {
      display.endRead(state);
    }
  }

  const initializingIn = (config: AccountDisplayConfig): string[] =>
    summaries
      .stateOf(config)
      .servers.filter(({ status }) => status === 'initializing')
      .map(({ serverIdentifier }) => serverIdentifier);

  /**
   * After a change: new rows at once, and their state if it is known soon. The change has worked even if nothing can be
   * read after it.
   */
  async function reload({ isDeferred = false } = {}): Promise<McpListingState> {
    const shown = accountServers.last();
    const silent = new Set(shown && initializingIn(shown));
    hub.expireListing();
    listings.expire();
    display.beginRead();
    let state: McpListingState | null = null;
    try {
      const config = await orLastKnown(accountServers.readAnew(), { servers: [] });
      state = summaries.stateOf(config);
      const { fromBackend, fromBox } = settle(config, { caller: 'mutation', windowMs: 0 });
      // Nobody waits for a server that hadn't answered before either.
      const isAwaited = () =>
        initializingIn(accountServers.last() ?? config).some((server) => !silent.has(server));
      if (!isDeferred && isAwaited()) {
        const answers = async () => {
          await fromBackend;
          if (isAwaited()) await fromBox;
        };
        await statusListingDeadline.run(answers).catch(ignoreDeadline);
        // Another change may have come meanwhile, whose answer has been shown already.
        state = summaries.stateOf(accountServers.last() ?? config);
      }
      return state;
    } finally {
      display.endRead(state);
    }
  }

  const findIn = (rows: readonly McpDisplayServer[], id: string) =>
    rows.find((row) => row.id === id || row.serverIdentifier === id) ?? null;

  /** What is kept under the server's name goes only if no other row has that name. */
  const forgetRow = ({ id, name }: McpDisplayServer) =>
    deps.forgetServer({
      serverId: id,
      name,
      isNameShared: accountServers.last()?.servers.some((row) => row.name === name && row.id !== id) ?? false,
    });

  const dropRows = (ids: readonly string[]) =>
    accountServers.amend((rows) => rows.filter(({ id }) => !ids.includes(id)));

  const written: McpServerRegistry['written'] = (write) =>
    write.catch((error: unknown) => {
      accountServers.expire();
      hub.expireListing();
      listings.expire();
      throw error;
    });

  /**
   * Gives the rows that are gone although their removal failed, as when only its answer was lost. What the user has set
   * for them has to go too, or Bots would find it there when they are added again.
   */
  async function goneDespite(
    error: unknown,
    isMeant: (row: McpDisplayServer) => boolean,
  ): Promise<McpDisplayServer[]> {
    const before = accountServers.last()?.servers.filter(isMeant) ?? [];
    const now = before.length > 0 ? await accountServers.readAnew().catch(() => null) : null;
    if (!now || now.servers.some(isMeant)) throw error;
    return before;
  }

  async function uninstallPlugin(pluginId: string, isDeferred = false): Promise<RemoveServerOutcome> {
    const removed = await written(plugins.uninstallPlugin(pluginId)).catch((error: unknown) =>
      goneDespite(error, (row) => row.pluginId === pluginId && !row.isTeamServer),
    );
    removed.forEach(forgetRow);
    dropRows(removed.map(({ id }) => id));
    const state = await reload({ isDeferred });
    const isGone = !state.servers.some((row) => row.pluginId === pluginId && !row.isTeamServer);
    return { removed: isGone, state, ...(isGone && { plugin: { pluginId } }) };
  }

  const registry: McpServerRegistry = {
    listServersForDisplay,
    reload: () => reload(),
    written,

    async listServers({ caller = 'other', backendOnly = false, boundedWait = false } = {}) {
      const config = await readVisibleDisplayServers();
      const { remote, commands } = identifiersOf(config);
      const waitForBox = !backendOnly && caller !== 'needs_auth_slot';
      const backend = async () => {
        const outcome = await readBackend(remote, caller, { isBounded: boundedWait });
        if (outcome?.kind === 'failed') throw outcome.error;
      };
      const states = () => signInStates.read(config.servers);
      await Promise.all([
        backend(),
        boundedWait ? statusListingDeadline.run(states).catch(ignoreDeadline) : states(),
        waitForBox && listings.listBox(commands, RECENT_MS),
      ]);
      const state = summaries.stateOf(config);
      return backendOnly
        ? { ...state, servers: state.servers.filter(({ transport }) => transport !== 'stdio') }
        : state;
    },

    async listOrvoBotAgentServers(agentId, orvoBotSessionId): Promise<BotMcpServers> {
      try {
        const rows = await accountServers.readOfBot(agentId, orvoBotSessionId);
        await signInStates.read([...(accountServers.last()?.servers ?? []), ...rows]);
        return { servers: rows.map(summaries.ofBot) };
      } catch (error) {
        reportMcpFailure('bot-servers', error);
        return { servers: [], isUnavailable: true };
      }
    },

    async resolveDisplayServer(given, { requireFreshRead = false, orvoBotAgentId, orvoBotSessionId } = {}) {
      const id = given.trim();
      if (id === '') return null;
      const sharepoint = SHAREPOINT_ROWS.get(id);
      if (sharepoint) return sharepoint;
      const config = requireFreshRead
        ? await accountServers.readAnew()
        : (accountServers.last() ?? (await accountServers.read()));
      const isFit = (row: McpDisplayServer | null) =>
        row !== null && (orvoIdentifierOf(id) === null || row.servedBy === 'orvo');
      const own = findIn([...config.servers, ...(config.catalogOnlyServers ?? [])], id);
      if (own || !orvoBotAgentId) return isFit(own) ? own : null;
      const ofBot = findIn(await accountServers.readOfBot(orvoBotAgentId, orvoBotSessionId), id);
      return isFit(ofBot) ? ofBot : null;
    },

    settleSignedInServer({ rowAddress, accountKey }, suitePluginIds = []) {
      if (!display.emitsUpdates()) return null;
      hub.expireListing();
      // Done before the read: if that fails, pages show the row as starting and ask again, instead of asking for
      // another sign-in.
      const row = findIn(accountServers.last()?.servers ?? [], rowAddress);
      if (row) {
        listings.noteSignedIn(row.serverIdentifier);
        signInStates.forget(row.serverIdentifier);
        deps.credentials.expect({ server: row.serverIdentifier, accountKey }, suitePluginIds);
      }
      return orLastKnown(accountServers.readAnew()).then((config) => settle(config, { windowMs: 0 }).all);
    },

    noteCredentialsChanged() {
      hub.expireListing();
      listings.expire();
      if (!display.emitsUpdates()) return;
      orLastKnown(accountServers.readAnew())
        .then((config) => settle(config).all)
        .catch((error: unknown) => reportMcpFailure('account-servers', error));
    },

    async addServersToAccount(servers, existing) {
      await written(writer.editConfig((config) => withServers(config, servers, existing)));
      return reload();
    },

    async removeServer(given) {
      const id = given.trim();
      const row = await registry.resolveDisplayServer(id);
      if (orvoIdentifierOf(id) !== null || row?.servedBy === 'orvo')
        throw refuse(
          `${row?.name ?? 'This connector'} comes from your Orvo account, not a plugin install, so it can't be uninstalled here. Connect or disconnect it in your Orvo connector settings.`,
        );
      const isOwnPlugin = row && !row.isTeamServer && !row.managedByTeamPluginPolicy && !row.isRequired;
      if (row?.pluginId && isOwnPlugin) return uninstallPlugin(row.pluginId);
      const serverId = row?.id ?? id;
      const isRemoved = await written(writer.editConfig((config) => withoutServer(config, serverId))).catch(
        async (error: unknown) => {
          await goneDespite(error, ({ id: rowId }) => rowId === serverId);
          return true;
        },
      );
      if (isRemoved) {
        forgetRow(row ?? { ...UNKNOWN_ROW, id: serverId });
        dropRows([serverId]);
      }
      const state = await reload();
      return { removed: !state.servers.some((one) => one.id === serverId), state };
    },

    async setOrvoConnectorEnabled(rowId, enabled) {
      const row = await registry.resolveDisplayServer(rowId);
      if (row?.servedBy !== 'orvo' || row.serverIdentifier.trim() === '')
        throw refuse('Only a connector served through Orvo can be turned off here.');
      await written(writer.setOrvoConnectorEnabled(row.serverIdentifier, enabled));
      accountServers.amend((rows) => rows.map((one) => (one.id === row.id ? switched(one, enabled) : one)));
      return reload();
    },

    async installEntry(entry) {
      await written(plugins.installEntry(entry));
      return reload({ isDeferred: entry.deferListing === true });
    },
    async updatePluginInstall(change) {
      await written(plugins.updatePluginInstall(change));
      return reload();
    },
    uninstallPlugin,

    noteTeamChanged() {
      if (accountServers.last())
        reload().catch((error: unknown) => reportMcpFailure('account-servers', error));
    },
    noteBoxConnected() {
      hub.noteBoxConnected();
      const config = accountServers.last();
      if (!config || !display.emitsUpdates()) return;
      listings.expire();
      void settle(config);
    },
  };
  return registry;
}

const UNKNOWN_ROW = { name: '', serverIdentifier: '', isTeamServer: false, disabledByTeamAdminPolicy: false };

const switched = ({ disabledByUser: _was, ...row }: McpDisplayServer, isOn: boolean): McpDisplayServer =>
  isOn ? row : { ...row, disabledByUser: true };

function ignoreDeadline(error: unknown): void {
  if (!(error instanceof DeadlineExceededError)) throw error;
}
