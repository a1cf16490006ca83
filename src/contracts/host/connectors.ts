import type { AdminBlock } from '../../foundation/mcp/adminBlock.ts';
import type { McpListingStatus, McpServerStatus } from '../../foundation/mcp/serverStatus.ts';
import type { ToolPermissionLevel } from '../../foundation/model/connectors/toolPermissions.ts';

/** One account of a connector that takes several. */
export interface McpServerAccount {
  accountKey: string;
  serverIdentifier?: string;
  hasToken: boolean;
  accountEmail?: string;
  displayName?: string;
  displayDetail?: string;
}

/** One connector, as the host lists it for the pages. */
export type McpServerSummary = McpServerStatus & {
  id: string;
  name: string;
  /** The same in every listing; a command server and one of the backend each have one. */
  serverIdentifier: string;
  /** The identifier by which the host addresses the row, where it differs from the account's. */
  rowServerIdentifier?: string;
  transport: 'stdio' | 'http';
  toolCount: number;
  disabledToolCount?: number;
  isTeamServer: boolean;
  pluginId?: string;
  pluginDisplayName?: string;
  pluginTeam?: string;
  /** `orvo`: through the user's account of the product. `mivren`: by the platform behind it. */
  servedBy?: 'orvo' | 'mivren';
  /** The account that this row stands for, when the connector has several. */
  accountKey?: string;
  accounts?: McpServerAccount[];
  hasDefaultSlotToken?: boolean;
  url?: string;
  command?: string;
  logoUrl?: string;
  customInstructions?: string;
  /** The source-control service that the row reaches through the user's account here. */
  mivrenScmProvider?: string;
  credentialIsMivrenAccount?: boolean;
  singleAccount?: boolean;
  /** Its plugin still lacks values that it needs. */
  needsPluginSetup?: boolean;
  isRequired?: boolean;
  managedByTeamPluginPolicy?: boolean;
  disabledByUser?: boolean;
  dataCenters?: { id: string; label: string }[];
};

export interface McpListingState {
  servers: McpServerSummary[];
  /** Shown in the marketplace alone. Absent when there are none. */
  catalogOnlyServers?: McpServerSummary[];
}

/** What became known of one row after its listing was shown. */
export interface McpListingUpdate extends McpListingStatus {
  serverIdentifier: string;
  toolCount: number;
}

export interface McpServerTool {
  name: string;
  description?: string;
  isDisabled: boolean;
  /** Whether the tool says that it changes nothing. */
  isReadOnly?: boolean;
  /** What the user has decided for this tool. */
  permission?: ToolPermissionLevel;
  /** What they have decided for all tools of this kind: those that only read, or those that change something. */
  groupPermission?: ToolPermissionLevel;
}

/** A value that a plugin asks for when it is installed. */
export interface PluginInstallField {
  key: string;
  label: string;
  type: 'text' | 'number' | 'boolean';
  placeholder: string;
  isRequired: boolean;
  isSecret: boolean;
  options?: (string | number)[];
  defaultValue?: string | number | boolean;
  hint?: string;
}

const INSTALL_BLOCK_REASONS = [
  'mcp_admin_policy',
  'first_party_allowlist',
  'team_list',
  'sharepoint_team_only',
  'unknown',
] as const;
export type InstallBlockReason = (typeof INSTALL_BLOCK_REASONS)[number];

export interface PluginConnector {
  name: string;
  description?: string;
  url?: string;
  command?: string;
}

/** One plugin of the marketplace. */
export interface PluginListing {
  id: string;
  name: string;
  pluginName: string;
  displayName: string;
  description: string;
  category: string;
  categoryKey?: string;
  categoryKeys?: string[];
  repositoryUrl: string;
  websiteUrl: string;
  iconUrl: string;
  connectors: PluginConnector[];
  skills: { name: string; description?: string }[];
  fields?: PluginInstallField[];
  /** Variables that no field can hold. */
  unsupportedFieldKeys?: string[];
  marketplace?: { id: string; name: string; displayName: string; teamId?: number };
  isPublicListed?: boolean;
  publisher?: { name: string; displayName: string; userId?: number; teamId?: number };
  /** Lower is more popular. */
  popularityRank?: number;
  fromPrivateMarketplace?: boolean;
  listingSupersededPopularityRanks?: Record<string, number>;
  teamAdminInstallBlocked?: boolean;
  teamAdminInstallBlockReason?: InstallBlockReason;
  accountUnavailable?: boolean;
}

export interface McpCatalog {
  plugins: PluginListing[];
  includesPrivateMarketplaces: boolean;
  privateMarketplacesIncomplete?: boolean;
  /** Marketplaces in which this user may publish. */
  memberPublishMarketplaces?: { id: string; displayName: string; teamId: number }[];
  supersededPluginPopularityRanks?: Record<string, number>;
  teamAdminBlockedShown?: boolean;
}

/** A plugin that the user has, by themselves or through the team. */
export interface EffectivePlugin {
  pluginId: string;
  name: string;
  displayName: string;
  /** `user`, `team-required` or another name of the backend's; `unknown` when it names none. */
  installMode: string;
  isEnabled: boolean;
  hasTeamConfiguredVariables?: boolean;
  configuredVariableKeys?: string[];
  mcpServerNames?: string[];
  unpublishableFromTeamId?: number;
  teamPublisher?: { userId: number; teamId: number };
}

/** `plugin` names the plugin that went with the server. */
export interface RemoveServerOutcome {
  removed: boolean;
  state: McpListingState;
  plugin?: { pluginId: string };
}

/** What a Bot may use. `isUnavailable`: it couldn't be read. */
export interface BotMcpServers extends McpListingState {
  isUnavailable?: boolean;
}

export const SUITE_MEMBER_OUTCOMES = [
  'connected',
  'not_granted',
  'install_refused',
  'client_placed',
  'install_failed',
  'already_connected',
  'not_connected',
  'disabled',
  'store_failed',
  'unknown',
] as const;
export type SuiteMemberOutcome = (typeof SUITE_MEMBER_OUTCOMES)[number];

/** How a sign-in to a whole suite turned out for one of its connectors. */
export interface SuiteMemberResult {
  pluginId: string;
  outcome: SuiteMemberOutcome;
  coverage?: string;
}

export interface SuiteOffer {
  suiteId: 'google_workspace' | 'microsoft_365';
  memberPluginIds: string[];
  driveCoversEditors: boolean;
}

export type SignInRefusal =
  | { kind: 'grant_required' | 'invalid_auth_url' | 'setup_required' | 'admin_blocked' | 'stdio_unsupported' }
  | { kind: 'no_auth_link'; technicalDetail?: string };

export type McpAuthenticateResult =
  | {
      status: 'started';
      serverName: string;
      authorizationUrl: string;
      /** How long the address may be opened again. */
      authorizationUrlLifetimeMs: number;
      /** Many people take long over this sign-in, so the app waits for as long as the address is good. */
      waitsLong?: boolean;
      /** Whether the sign-in isn't watched, so that only the next listing tells how it ended. */
      completionUnconfirmed?: boolean;
      /** The old sign-in stays valid until the new one lands. */
      credentialRetained?: boolean;
      suiteOffer?: SuiteOffer;
      /** Tells of another program that shares the port that the browser returns to. */
      portConflictDetail?: string;
    }
  | { status: 'already-authenticated'; serverName: string; signedInNow?: boolean }
  | { status: 'not-configured'; serverName: string }
  | { status: 'not-supported'; serverName: string; reason: SignInRefusal }
  | {
      status: 'unreachable';
      serverName: string;
      reason: {
        kind: 'unreachable';
        technicalDetail?: string;
        refreshUnavailable?: boolean;
        quietReconnect?: boolean;
        signInBackoff?: boolean;
      };
    }
  | {
      status: 'privacy-mode-required';
      serverName: string;
      enforcedByTeam: boolean;
      /** The mode couldn't be read. */
      confirmFailed?: boolean;
    };

/** How a sign-in ended, told to every page. */
export type AuthCompletion = {
  serverId: string;
  accountKey: string;
  serverName: string;
  serverIdentifier?: string;
  serverUrl: string;
  requestingAgentId: string | null;
} & (
  | { outcome?: undefined; suiteResult?: SuiteMemberResult[] }
  | {
      outcome: 'cancelled';
      failureDetail?: string;
      adminBlock?: AdminBlock;
      adminApproval?: boolean;
      /** Given up by the user, in the app. */
      isGivenUp?: boolean;
    }
);

export interface FinanceLinkStart {
  status: 'started';
  serverName: 'finance';
  authorizationUrl: string;
  completionUnconfirmed: true;
}

/** Whether the product's own SharePoint connector may read or write for this user. */
export interface SharepointAccess {
  isSignedIn: boolean;
}
