import type {
  AuthCompletion,
  BotMcpServers,
  EffectivePlugin,
  McpAuthenticateResult,
  McpCatalog,
  McpListingState,
  McpListingUpdate,
  McpServerTool,
  RemoveServerOutcome,
} from '../../../../contracts/host/connectors.ts';
import type { ArgsOf } from '../../../../contracts/host/mainEdge.ts';
import { parentOfSession } from '../../../../foundation/model/bots/sessionIds.ts';
import { type CellView, createCell } from '../../../../foundation/resources/cell.ts';
import { type ReadState, shownValue } from '../../../../foundation/resources/readState.ts';
import { structuralEquals } from '../../../../foundation/resources/structuralEquals.ts';
import type { ActivitySource } from '../../../../foundation/timing/activity.ts';
import { createDeadlinePolicy, type DeadlinePolicy } from '../../../../foundation/timing/deadline.ts';
import { createRetryPolicy } from '../../../../foundation/timing/retry.ts';
import { captureError, reportOutcome } from '../../../platform/errorReports.ts';
import type { ModuleDeps, ModuleLifecycle } from '../../clientModule.ts';
import { combineLifecycles } from '../../lifecycle.ts';
import { createHostResource } from '../../reads/hostReads.ts';
import { createKeyedResource } from '../../reads/keyedResource.ts';
import { createAccountRemoval } from './accountRemoval.ts';
import { createAuthenticate } from './authenticate.ts';
import { createBlockedPluginImpressions } from './blockedPluginImpressions.ts';
import { accountKeyOf } from './connectorKeys.ts';
import { createListingWaiters } from './listingWaiters.ts';
import { createLogoWarmer } from './logoWarmer.ts';
import { createRemovalLedger } from './removalLedger.ts';
import { createServerCommands } from './serverCommands.ts';
import { createServerList, type RetainOptions } from './serverList.ts';
import { applyListedTools, applyServerStatusReports, showAsStarting } from './serverRows.ts';
import { createSettleGroups } from './settleGroups.ts';
import { createSharepointAccess } from './sharepointAccess.ts';
import { createConnectorSuiteTracker, type SuiteNote } from './suiteTracker.ts';
import { createWatchedResource, type WatchedResource } from './watchedResource.ts';

export interface EffectivePlugins {
  all: readonly EffectivePlugin[];
  byId: ReadonlyMap<string, EffectivePlugin>;
}

/** Which account of which server signs in, for whom, and where in the app that began. */
export type SignInRequest = ArgsOf<'authenticateMcpServer'> & { accountKey: string };

/** A privacy mode has to be on before this connector may be used. */
export type PrivacyPrompt = { serverId: string; request: SignInRequest } & Extract<
  McpAuthenticateResult,
  { status: 'privacy-mode-required' }
>;

/** A Bot's servers are those of one of its conversations. */
export const botServersKey = (agentId: string, sessionId = ''): string =>
  `${agentId}\n${parentOfSession(sessionId)}`;

/**
 * The user's connectors and plugins. What is followed is read; an operation publishes the list that it leaves
 * behind. Nothing of an account that has left arrives any more.
 */
export interface McpStore {
  serverSnapshots: CellView<ReadState<McpListingState>>;
  /** The same, but following it causes no read. */
  knownServers: CellView<ReadState<McpListingState>>;
  /** If a read is under way, this one runs after it. */
  refreshServers(): void;
  /** The same for callers that wait for the new list. */
  rereadServers(): Promise<void>;
  /** Reads them unless they are known, for those who look without following. */
  loadServers(): Promise<void>;
  /** Keeps the list of servers read again and again, until it is released. */
  retainServers(options: RetainOptions): () => void;
  catalogSnapshots: CellView<ReadState<McpCatalog>>;
  /** The same, but following it causes no read. */
  knownCatalog: CellView<ReadState<McpCatalog>>;
  /** Reads it from the backend, where the user may have changed it. */
  refreshCatalog(): Promise<void>;
  effectivePluginsSnapshots: CellView<ReadState<EffectivePlugins>>;
  refreshEffectivePlugins(): Promise<void>;
  /** How many of the team have each plugin. */
  teamPopularitySnapshots: CellView<ReadState<Readonly<Record<string, number>>>>;
  /** By `botServersKey`. */
  orvoBotAgentServersSnapshotsFor(key: string): CellView<ReadState<BotMcpServers>>;
  refreshOrvoBotAgentServers(key: string): void;
  serverToolsSnapshotsFor(serverId: string): CellView<ReadState<readonly McpServerTool[]>>;
  refreshServerTools(serverId: string): void;
  /** What Bots may do with a server's tools. */
  setToolPermissions(args: ArgsOf<'setMcpToolPermissions'>): Promise<void>;
  /** By the logo's address; gives a data address, or `empty`. */
  pluginLogoSnapshotsFor(url: string): CellView<ReadState<string | null>>;
  /** Loads logos that will soon be shown. */
  warmPluginLogos(urls: readonly string[]): void;

  authenticate(request: SignInRequest): Promise<McpAuthenticateResult>;
  cancelAuthentication(authorizationUrl: string): Promise<void>;
  /** The last end of each account's sign-in. */
  authCompletions: CellView<readonly AuthCompletion[]>;
  privacyPrompt: CellView<PrivacyPrompt | null>;
  dismissPrivacyPrompt(): void;

  addServer(args: ArgsOf<'addMcpServer'>): Promise<McpListingState>;
  remove(serverId: string): Promise<RemoveServerOutcome>;
  removeAccount(args: ArgsOf<'removeMcpAccount'>): Promise<McpListingState>;
  renameAccount(args: ArgsOf<'renameMcpAccount'>): Promise<McpListingState>;
  setEnabled(args: ArgsOf<'setOrvoConnectorEnabled'>): Promise<McpListingState>;
  setCustomInstructions(args: ArgsOf<'setMcpCustomInstructions'>): Promise<McpListingState>;
  installEntry(args: ArgsOf<'installEntry'>): Promise<McpListingState>;
  updatePluginInstall(args: ArgsOf<'updatePluginInstall'>): Promise<McpListingState>;
  uninstallPlugin(pluginId: string, options?: { deferListing?: boolean }): Promise<RemoveServerOutcome>;
  reconcileUnpublishedPlugin(pluginId: string): Promise<McpListingState>;
  /** The first list that was read after the last write which didn't wait for one. Undefined once aborted. */
  whenListed(signal: AbortSignal): Promise<McpListingState | undefined>;
  /** Another part of the app has signed in to, or out of, something that servers use. */
  noteServerCredentialsChanged(): void;
  /** Another team has other connectors, and another marketplace. */
  noteTeamChanged(): void;
  /** The user has decided anew whose account at Zell their Bots use. */
  noteZellToolAccessChanged(): void;
  /** The rules for tools were changed elsewhere. */
  adoptServerToolPermissions(): void;
  /** They may have changed while nothing was heard of it. */
  catchUpOnToolPermissions(): void;

  /** Signing in to several connectors of one maker. */
  connectorSuite: Pick<
    ReturnType<typeof createConnectorSuiteTracker>,
    'outcomeSnapshots' | 'sheetHostSnapshots' | 'connectsAloneSnapshots'
  >;
  noteConnectorSuiteSignIn(note: SuiteNote, phase: 'started' | 'connected'): void;
  /** Lets an open sheet show the outcome itself. Returns a function that ends that. */
  claimConnectorSuiteSheetHost(): () => void;
  dismissConnectorSuiteOutcome(): void;
  /** Plugins that the team's administrator blocks. */
  blockedPlugins: Pick<
    ReturnType<typeof createBlockedPluginImpressions>,
    'showBlocked' | 'reportConnectAttempt'
  >;
}

const COMMAND_TIMEOUT_MS = 60_000;
const CATALOG_FRESH_MS = 5 * 60_000;
const MOST_COMPLETIONS = 64;

export interface McpStoreDeps extends Pick<ModuleDeps, 'desktop' | 'clock' | 'reports' | 'session'> {
  activity: ActivitySource;
  commandDeadline?: DeadlinePolicy;
}

const pluginsOf = (all: readonly EffectivePlugin[]): EffectivePlugins => ({
  all,
  byId: new Map(all.map((plugin) => [plugin.pluginId, plugin])),
});

export function createMcpStore(deps: McpStoreDeps): McpStore & ModuleLifecycle {
  const { desktop, clock, session } = deps;
  const deadline =
    deps.commandDeadline ??
    createDeadlinePolicy({ name: 'mcp-command', timeoutMs: COMMAND_TIMEOUT_MS, clock });
  const removals = createRemovalLedger();
  const suites = createConnectorSuiteTracker();
  const waiters = createListingWaiters<McpListingState>();
  const groups = createSettleGroups(clock);
  const blockedPlugins = createBlockedPluginImpressions((counted) =>
    reportOutcome('blocked-plugins', desktop.countBlockedCatalogPlugins(counted)),
  );
  const shownServers = () => servers.current();
  const sharepoint = createSharepointAccess({ desktop, clock, onChange: () => servers.showAnew() });
  const accountRemoval = createAccountRemoval({
    desktop,
    clock,
    sharepoint,
    shownServers,
    onChange: () => servers.showAnew(),
  });
  const servers = createServerList({
    ...deps,
    removals,
    overlay: (state) => accountRemoval.hidePending(sharepoint.settleRows(state)),
    onReadStarted() {
      suites.noteServersReadStarted();
      return waiters.startRead();
    },
    onRead({ state, number, startedMs }) {
      sharepoint.noteServersRead(state, startedMs);
      suites.noteServersRead(number);
      waiters.noteReadInstalled(number, state);
    },
    onReadFailed: suites.noteServersReadFailed,
  });
  const commands = createServerCommands(desktop);
  const signIn = createAuthenticate({ desktop, deadline, sharepoint, shownServers });
  const completions = createCell<readonly AuthCompletion[]>([], { name: 'mcp-auth-completions' });
  const privacyPrompt = createCell<PrivacyPrompt | null>(null, { name: 'mcp-privacy-prompt' });

  const catalog: WatchedResource<McpCatalog> = createWatchedResource<McpCatalog>({
    resource: (mode) =>
      createHostResource<McpCatalog>(deps, {
        domain: 'connectors',
        operation: 'getMcpCatalog',
        quietRevalidation: { isSameValue: structuralEquals },
        freshMs: CATALOG_FRESH_MS,
        // The first read takes what the host has, so that there is something to see.
        read: () =>
          mode() === 'fresh' && shownValue(catalog.known.get())
            ? desktop.refreshMcpCatalog()
            : desktop.getMcpCatalog(),
      }),
    revalidateOnFirstWatcher: () => true,
  });
  const effectivePlugins = createWatchedResource<EffectivePlugins>({
    resource: () =>
      createHostResource<EffectivePlugins>(deps, {
        domain: 'connectors',
        operation: 'getEffectivePlugins',
        quietRevalidation: { isSameValue: structuralEquals },
        async read() {
          const mark = removals.begin();
          return pluginsOf(removals.readPlugins(await desktop.getEffectivePlugins(), mark));
        },
      }),
    revalidateOnFirstWatcher: () => true,
  });
  const refreshPlugins = () => reportOutcome('effective-plugins', effectivePlugins.refresh());
  const teamPopularity = createWatchedResource<Record<string, number>>({
    resource: () =>
      createHostResource(deps, {
        domain: 'connectors',
        operation: 'getMcpTeamPopularity',
        read: () => desktop.getMcpTeamPopularity(),
      }),
  });

  const keyed = { lifetime: 'revalidate', clock } as const;
  const botServers = createKeyedResource<BotMcpServers>({
    ...keyed,
    name: 'mcp-bot-servers',
    read(key) {
      const [agentId = '', sessionId] = key.split('\n');
      return desktop.getOrvoBotAgentMcpServers({ agentId, ...(sessionId && { sessionId }) });
    },
  });
  const serverTools = createKeyedResource<readonly McpServerTool[]>({
    ...keyed,
    name: 'mcp-server-tools',
    async read(serverId, signal) {
      const tools = await desktop.listMcpServerTools({ serverId });
      if (!signal.aborted) servers.amend((state) => applyListedTools(state, serverId, tools));
      return tools;
    },
  });
  const ruleReads = createRetryPolicy({
    name: 'mcp-rules-catch-up',
    initialDelayMs: 2000,
    maxDelayMs: 60_000,
    maxAttempts: 8,
    clock,
  });
  let catchUp = new AbortController();
  /** Stays true until a read has succeeded, since a later read ends the one that was begun for the news. */
  let hasNews = false;
  const adoptToolPermissions = ({ isNews }: { isNews: boolean }) => {
    hasNews ||= isNews;
    catchUp.abort();
    catchUp = new AbortController();
    const signal = AbortSignal.any([session.accountScope(), catchUp.signal]);
    ruleReads
      .runWithRetry(() => desktop.adoptServerMcpToolPermissions(), signal)
      .then(
        () => {
          if (signal.aborted) return;
          serverTools.refreshRead();
          if (hasNews) servers.refresh();
          hasNews = false;
        },
        (error: unknown) => signal.aborted || captureError(error, { area: 'mcp-rules', level: 'warning' }),
      );
  };
  const catchUpOnToolPermissions = () => adoptToolPermissions({ isNews: false });
  const pluginLogos = createKeyedResource<string | null>({
    ...keyed,
    name: 'mcp-plugin-logos',
    read: (url) => groups.inGroup(() => desktop.getMcpPluginLogo({ url })),
  });
  const logoWarmer = createLogoWarmer(pluginLogos.load, clock);

  /** Shows the list that a command leaves behind. */
  async function run<Reply>(
    command: () => Promise<Reply>,
    take: (reply: Reply, adopt: (state: McpListingState) => void) => void,
  ): Promise<Reply> {
    const mark = removals.begin();
    const reply = await command().catch((error: unknown) => {
      // The change may have been made all the same.
      servers.refresh();
      refreshPlugins();
      throw error;
    });
    take(reply, (state) => servers.adopt(state, mark));
    return reply;
  }
  const runListing = (command: () => Promise<McpListingState>) =>
    run(command, (state, adopt) => adopt(state));
  const noteDeferredWrite = () => {
    waiters.noteDeferredWrite();
    servers.refresh();
  };
  const runInstall = (command: () => Promise<McpListingState>, deferListing = false) =>
    run(command, (state, adopt) => {
      adopt(state);
      if (deferListing) noteDeferredWrite();
      refreshPlugins();
    });
  const showPluginRemoved = (pluginId: string) => {
    removals.recordRemoved(pluginId);
    const known = shownValue(effectivePlugins.known.get());
    if (known) effectivePlugins.install(pluginsOf(known.all.filter((each) => each.pluginId !== pluginId)));
  };
  const runRemoval = (command: () => Promise<RemoveServerOutcome>, deferListing = false) => {
    return run(command, ({ state, plugin }, adopt) => {
      if (plugin) showPluginRemoved(plugin.pluginId);
      else refreshPlugins();
      adopt(state);
      if (deferListing) noteDeferredWrite();
    });
  };

  let listedIds: ReadonlySet<string> | null = null;
  /**
   * Forgets the tools of a server that has gone, and of one that has come back: it may have been asked for them
   * meanwhile.
   */
  const noteRows = () => {
    const rows = shownServers()?.servers;
    if (!rows) return;
    const [before, now] = [listedIds, new Set(rows.map(({ id }) => id))];
    listedIds = now;
    for (const id of before?.symmetricDifference(now) ?? []) serverTools.forget(id);
  };
  const stopNotingRows = servers.known.subscribe(noteRows);

  const readAfterSignIn = () => {
    servers.markStale();
    servers.refresh();
    botServers.refreshRead();
  };
  /** For what the host doesn't hear of by itself. */
  const noteServerCredentialsChanged = () => {
    reportOutcome('server-credentials', desktop.noteMcpCredentialsChanged());
    readAfterSignIn();
  };
  const isSameAccount = (one: { serverId: string; accountKey?: string | undefined }, other: typeof one) =>
    one.serverId === other.serverId && accountKeyOf(one) === accountKeyOf(other);
  const takeCompletion = (completion: AuthCompletion) => {
    const { serverId, accountKey, outcome } = completion;
    // Otherwise its row would ask for a sign-in again until it is read.
    if (outcome !== 'cancelled')
      servers.amend((state) =>
        showAsStarting(state, (row) => isSameAccount({ ...row, serverId: row.id }, completion)),
      );
    completions.update((all) =>
      [...all.filter((other) => !isSameAccount(other, completion)), completion].slice(-MOST_COMPLETIONS),
    );
    sharepoint.noteCompleted(completion);
    suites.noteCompleted(completion);
    if (outcome === 'cancelled') return servers.refresh();
    signIn.noteSignedIn(serverId, accountKey);
    // With a further account, the tools stay in sight.
    const wasConnected = shownServers()?.servers.some(
      ({ id, status }) => id === serverId && status === 'connected',
    );
    if (wasConnected) serverTools.refresh(serverId);
    else serverTools.forget(serverId);
    readAfterSignIn();
  };
  const takeUpdates = (updates: readonly McpListingUpdate[]) => {
    const listed = new Set(shownServers()?.servers.map((row) => row.serverIdentifier));
    // An empty list of updates means that other servers are listed now.
    if (updates.length === 0 || updates.some((update) => !listed.has(update.serverIdentifier)))
      servers.refresh();
    servers.amend((state) => applyServerStatusReports(state, updates));
    // A Bot's servers include the user's own accounts.
    botServers.refreshRead();
  };
  const stopListening = desktop.subscribe({
    'mcp-listing-updated': takeUpdates,
    'mcp-auth-settled': takeCompletion,
  });

  const forgetAccount = () => {
    completions.set([]);
    privacyPrompt.set(null);
    waiters.release();
    listedIds = null;
  };
  return {
    ...combineLifecycles(
      { reset: forgetAccount, dispose: forgetAccount },
      servers,
      catalog,
      effectivePlugins,
      teamPopularity,
      botServers,
      serverTools,
      pluginLogos,
      logoWarmer,
      groups,
      suites,
      blockedPlugins,
      signIn,
      sharepoint,
      accountRemoval,
      removals,
      stopListening,
      stopNotingRows,
    ),
    serverSnapshots: servers.snapshots,
    knownServers: servers.known,
    refreshServers: servers.refresh,
    rereadServers: servers.reread,
    loadServers: servers.load,
    retainServers: servers.retain,
    catalogSnapshots: catalog.snapshots,
    knownCatalog: catalog.known,
    refreshCatalog: () => catalog.refresh('fresh'),
    effectivePluginsSnapshots: effectivePlugins.snapshots,
    refreshEffectivePlugins: effectivePlugins.refresh,
    teamPopularitySnapshots: teamPopularity.snapshots,
    orvoBotAgentServersSnapshotsFor: botServers.snapshotsFor,
    refreshOrvoBotAgentServers: botServers.refresh,
    serverToolsSnapshotsFor: serverTools.snapshotsFor,
    refreshServerTools: serverTools.refresh,
    async setToolPermissions(args) {
      await desktop.setMcpToolPermissions(args).catch((error: unknown) => {
        // Perhaps only the answer was lost, and the Bots go by the new rule.
        catchUpOnToolPermissions();
        throw error;
      });
      // The control shows the new level until then.
      await serverTools.reread(args.serverId);
    },
    pluginLogoSnapshotsFor: pluginLogos.snapshotsFor,
    warmPluginLogos: logoWarmer.warm,

    async authenticate(request) {
      // A new sign-in isn't over because the last one was.
      completions.update((all) => all.filter((other) => !isSameAccount(other, request)));
      const result = await signIn.authenticate(request);
      if (result.status === 'privacy-mode-required')
        privacyPrompt.set({ serverId: request.serverId, request, ...result });
      return result;
    },
    cancelAuthentication: (authorizationUrl) => desktop.cancelMcpAuthentication({ authorizationUrl }),
    authCompletions: completions,
    privacyPrompt,
    dismissPrivacyPrompt: () => privacyPrompt.set(null),

    addServer: (args) => runInstall(() => commands.addServer(args)),
    remove: (serverId) => runRemoval(() => commands.removeServer(serverId)),
    removeAccount: (args) => runListing(() => accountRemoval.removeAccount(args, session.accountScope())),
    renameAccount: (args) => runListing(() => commands.renameAccount(args)),
    setEnabled: (args) => runListing(() => commands.setEnabled(args)),
    setCustomInstructions: (args) => runListing(() => desktop.setMcpCustomInstructions(args)),
    installEntry: (args) => runInstall(() => commands.installEntry(args), args.deferListing),
    updatePluginInstall: (args) => runInstall(() => desktop.updatePluginInstall(args)),
    uninstallPlugin: (pluginId, { deferListing } = {}) =>
      runRemoval(
        () => commands.uninstallPlugin({ pluginId, ...(deferListing && { deferListing }) }),
        deferListing,
      ),
    reconcileUnpublishedPlugin: (pluginId) =>
      runInstall(() => desktop.reconcileUnpublishedPlugin({ pluginId })),
    whenListed: (signal) => waiters.whenListed(signal, shownServers()),
    noteServerCredentialsChanged,
    noteTeamChanged() {
      readAfterSignIn();
      refreshPlugins();
      reportOutcome('mcp-catalog', catalog.refresh());
      reportOutcome('team-popularity', teamPopularity.refresh());
    },
    noteZellToolAccessChanged: noteServerCredentialsChanged,
    adoptServerToolPermissions: () => adoptToolPermissions({ isNews: true }),
    catchUpOnToolPermissions,

    connectorSuite: suites,
    noteConnectorSuiteSignIn: (note, phase) =>
      phase === 'started' ? suites.noteStarted(note) : suites.noteConnected(note),
    claimConnectorSuiteSheetHost: suites.claimSheetHost,
    dismissConnectorSuiteOutcome: suites.dismiss,
    blockedPlugins,
  };
}
