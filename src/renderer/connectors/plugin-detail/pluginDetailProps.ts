import type { EffectivePlugin, McpServerSummary } from '../../../contracts/host/connectors.ts';
import type { ArgsOf } from '../../../contracts/host/mainEdge.ts';
import type { CatalogEntry } from '../catalog/catalogEntry.ts';

/** Which account of which server. */
export interface ServerAccount {
  serverId: string;
  accountKey: string;
}

export interface AccountSignIn extends ServerAccount {
  microsoftAccountType?: NonNullable<ArgsOf<'authenticateMcpServer'>['microsoftAccountType']>;
}

/** What the caller does for single accounts. Each action settles once it is over, and says itself how it went. */
export interface AccountActions {
  signIn(account: AccountSignIn): Promise<unknown>;
  /** Signs in anew, though the old sign-in may still count as valid. */
  reconnect(account: ServerAccount): Promise<unknown>;
  removeAccount(account: ServerAccount): Promise<unknown>;
}

/** One entry of the marketplace, with what the account has of it. */
export interface PluginDetailViewProps {
  entry: CatalogEntry;
  installedPlugin?: EffectivePlugin | undefined;
  /** Never a row that the product's own account serves. */
  installedServer?: McpServerSummary | undefined;
  /** Only where the plugin isn't installed. */
  installMode?: string | undefined;
  /** The rows of the entry's server, one for each account. Its twin that the product serves comes last. */
  accountSlots: readonly McpServerSummary[];
  /** All servers that came with the plugin. */
  pluginServers: readonly McpServerSummary[];
  accountActions: AccountActions;
  /** What is being done to the entry right now. */
  activity?: 'adding' | 'removing' | undefined;
  /** What the page was opened for. `connect`: its first button gets the focus. */
  intent?: 'view' | 'connect' | undefined;
  isBusy: boolean;
  /** What the account has is still being read. */
  isChecking?: boolean | undefined;
  isUninstallPending: boolean;
  onAdd(): void;
  /** Removes the connector. */
  onUninstall(): void;
  /** Removes the plugin with all that it brought. */
  onUninstallPlugin(): void;
  /** Only where there is something to set up. */
  onEditSetup?: (() => void) | undefined;
  /** Only where the user may take the plugin back from their team. */
  onUnpublish?: (() => void) | undefined;
  isPublishedByViewer?: boolean | undefined;
  teammateCount?: number | undefined;
}
