import type { McpServerAccount } from '../../../contracts/host/connectors.ts';
import type { McpServerConfig } from '../../../foundation/mcp/mcpConfig.ts';

/** One server as the account is configured, before anybody has asked it for its tools. */
export interface McpDisplayServer {
  id: string;
  name: string;
  serverIdentifier: string;
  isTeamServer: boolean;
  disabledByTeamAdminPolicy: boolean;
  config?: McpServerConfig;
  needsGrant?: true;
  accounts?: McpServerAccount[];
  /** Absent: the backend doesn't know. */
  hasDefaultSlotToken?: boolean;
  hasStaticCredentialHeaders?: true;
  needsPluginSetup?: true;
  /** `orvo`: by the product itself, through the user's account there. */
  servedBy?: 'orvo' | 'mivren';
  mivrenScmProvider?: string;
  credentialIsMivrenAccount?: true;
  mergeConnectorId?: string;
  singleAccount?: true;
  dataCenters?: { id: string; label: string }[];
  logoUrl?: string;
  pluginId?: string;
  pluginDisplayName?: string;
  /** The plugin belongs to a team. */
  pluginTeam?: boolean;
  managedByTeamPluginPolicy?: boolean;
  isRequired?: boolean;
  blockedReason?: string;
  disabledByUser?: boolean;
}

export interface AccountDisplayConfig {
  servers: McpDisplayServer[];
  /** Shown in the marketplace alone. */
  catalogOnlyServers?: McpDisplayServer[];
}
