/** Codes of refusals whose text the user may read. */
export const BOT_CONTENT_REFUSALS = {
  secret: 'orvo-bot-secret/refused',
  plugin: 'orvo-bot-plugin/refused',
  skill: 'orvo-bot-skill/refused',
  inbox: 'orvo-bot-email-inbox/refused',
} as const;

export interface BotSecret {
  name: string;
  description: string;
  createdAtMs: number;
  updatedAtMs: number;
}

/** A file that only the user and their own chats with the Bot see. */
export interface UserStoreFile {
  name: string;
  path: string;
  sizeBytes: number;
  updatedAtMs: number;
}

export interface BotFile extends UserStoreFile {
  contentType: string;
  etag: string;
}

export interface BotFileListing {
  files: BotFile[];
  totalBytes: number;
  canEdit: boolean;
}

export interface PluginSkill {
  name: string;
  description: string;
  sourcePath: string;
  sourceUrl: string | null;
  content: string | null;
  environments: string[];
}

export interface PluginCredential {
  source: 'per_user' | 'service_account' | 'delegated';
  delegated: {
    delegatorDisplayName: string;
    delegatorAvatarUrl: string | null;
    delegatorIsViewer: boolean;
    state:
      | 'active'
      | 'needs_reconnect'
      | 'turned_off_by_admin'
      | 'delegator_inactive'
      | 'delegator_disconnected'
      | 'unknown';
  } | null;
  allowedActions: (
    | 'connect_service_account'
    | 'use_delegated_auth'
    | 'replace_delegated_auth'
    | 'remove_credential'
  )[];
  supportsServiceAccount: boolean;
}

export interface BotPlugin {
  pluginId: string;
  name: string;
  displayName: string;
  description: string;
  installMode: string;
  variableNames: string[];
  mcpServerNames: string[];
  logoUrl: string | null;
  ownedByMarketplace: boolean;
  hasConfiguredVariables: boolean;
  isDeprecated: boolean;
  isBotSkills: boolean;
  variablesJson?: string;
  mcpConfigJson?: string;
  skills: PluginSkill[];
  connectorType: 'team' | 'user';
  credential?: PluginCredential;
}

export interface BotPlugins {
  marketplace: { marketplaceId: string; displayName: string; description: string } | null;
  plugins: BotPlugin[];
}

/** Adds what the viewer may do about credentials, which only a read tells. Null where the backend doesn't say. */
export interface BotPluginListing extends BotPlugins {
  serviceAccountsEnabled: boolean | null;
  delegatedAuthAvailable: boolean | null;
  shareablePluginIds: string[];
  offeredServiceAccountPluginIds: string[];
}

export interface MarketplaceListing {
  slug: string;
  name: string;
  description: string;
  category: string;
  categories: string[];
  shareId: string;
  avatar: { kind: 'image'; url: string } | { kind: 'default'; shape: string; color: string };
  creator: { name: string; profilePhotoUrl: string; handles: Record<string, string> };
}

export interface Marketplace {
  featuredListings: MarketplaceListing[];
  listings: MarketplaceListing[];
  allCategoriesOrder: string[];
}
