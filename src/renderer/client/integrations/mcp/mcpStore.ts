import type {
  AuthCompletion,
  BotMcpServers,
  EffectivePlugin,
  McpAuthenticateResult,
  McpCatalog,
  McpListingState,
  McpServerTool,
  RemoveServerOutcome,
} from '../../../../contracts/host/connectors.ts';
import type { CellView } from '../../../../foundation/resources/cell.ts';
import type { ReadState } from '../../../../foundation/resources/readState.ts';
import type { DesktopClient } from '../../transport/desktopClient.ts';

export interface EffectivePlugins {
  all: readonly EffectivePlugin[];
  byId: ReadonlyMap<string, EffectivePlugin>;
}

type ArgsOf<Method extends keyof DesktopClient> = DesktopClient[Method] extends (args: infer Args) => unknown
  ? Args
  : never;

/** Which account of which server signs in, for whom, and where in the app that began. */
export type SignInRequest = ArgsOf<'authenticateMcpServer'> & { accountKey: string };

/** A privacy mode has to be on before this connector may be used. */
export type PrivacyPrompt = { serverId: string } & Extract<
  McpAuthenticateResult,
  { status: 'privacy-mode-required' }
>;

/**
 * The user's connectors and plugins. What is followed is read; an operation publishes the list that it leaves
 * behind. Nothing of an account that has left arrives any more.
 */
export interface McpStore {
  serverSnapshots: CellView<ReadState<McpListingState>>;
  refreshServers(): Promise<void>;
  /** Keeps the list of servers read again and again, until it is released. */
  retainServers(options: { pollIntervalMs: number }): () => void;
  catalogSnapshots: CellView<ReadState<McpCatalog>>;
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
  /** By the logo's address; gives a data address, or `empty`. */
  pluginLogoSnapshotsFor(url: string): CellView<ReadState<string>>;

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
  /** Another place has signed in to, or out of, something that servers use. */
  noteServerCredentialsChanged(): void;
}
