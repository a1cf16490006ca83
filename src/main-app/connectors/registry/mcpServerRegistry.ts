import type {
  BotMcpServers,
  McpListingState,
  RemoveServerOutcome,
} from '../../../contracts/host/connectors.ts';
import type { ArgsOf } from '../../../contracts/host/mainEdge.ts';
import type { McpServerConfig } from '../../../foundation/mcp/mcpConfig.ts';
import type { SessionId } from '../../../foundation/model/bots/sessionIds.ts';
import type { McpDisplayServer } from './displayServer.ts';
import type { ListingCaller } from './listingReports.ts';

/** Whose rows are meant, where a Bot has servers of its own. */
export interface RowScope {
  orvoBotAgentId?: string | undefined;
  orvoBotSessionId?: SessionId | undefined;
}

export interface SignedInServer {
  /** The row's identifier, or the id of a row that the product serves. */
  rowAddress: string;
  accountKey: string;
}

/**
 * One account's servers. It is made anew for each sign-in, and its calls fail once that account has left, so nothing
 * that it has learnt or begun reaches another.
 */
export interface McpServerRegistry {
  /** Waits for the backend's listing and the box's. */
  listServers(options?: {
    caller?: ListingCaller;
    backendOnly?: boolean;
    boundedWait?: boolean;
  }): Promise<McpListingState>;
  /** Answers at once with what is known. What settles later reaches the pages as updates. */
  listServersForDisplay(): Promise<McpListingState>;
  listOrvoBotAgentServers(agentId: string, orvoBotSessionId?: SessionId): Promise<BotMcpServers>;

  /** Takes the row's id or its identifier. */
  resolveDisplayServer(
    id: string,
    options?: RowScope & { requireFreshRead?: boolean },
  ): Promise<McpDisplayServer | null>;
  /** Shows the row as signed in. Null when no page waits for it: then `reload`. */
  settleSignedInServer(signedIn: SignedInServer, suitePluginIds?: readonly string[]): Promise<void> | null;
  /**
   * Gives the write's outcome. A write that fails may have arrived all the same, so the next look at the servers reads
   * them anew.
   */
  written<Outcome>(write: Promise<Outcome>): Promise<Outcome>;
  /** Reads everything again and tells the pages. While the rows can't be read, it answers those last known. */
  reload(): Promise<McpListingState>;

  addServersToAccount(
    servers: Readonly<Record<string, McpServerConfig>>,
    existing: 'refuse' | 'replace',
  ): Promise<McpListingState>;
  removeServer(serverId: string): Promise<RemoveServerOutcome>;
  setOrvoConnectorEnabled(rowId: string, enabled: boolean): Promise<McpListingState>;
  installEntry(entry: ArgsOf<'installEntry'>): Promise<McpListingState>;
  updatePluginInstall(change: ArgsOf<'updatePluginInstall'>): Promise<McpListingState>;
  /** Deferred: the rows' states aren't waited for. */
  uninstallPlugin(pluginId: string, isDeferred?: boolean): Promise<RemoveServerOutcome>;

  /** Sign-ins that servers use have changed elsewhere. */
  noteCredentialsChanged(): void;
  /** Other servers belong to the new team. */
  noteTeamChanged(): void;
  /** The box has woken or been replaced, and is asked for its servers again. */
  noteBoxConnected(): void;
}
