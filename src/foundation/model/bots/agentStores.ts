const UUID = '[0-9a-fA-F]{8}-[0-9a-fA-F]{4}-[1-57][0-9a-fA-F]{3}-[89abAB][0-9a-fA-F]{3}-[0-9a-fA-F]{12}';
const STORE_ROOT = '/mivren/stores';

/** The forms of the ids around agent stores. Each matches a whole text. */
export const agentStoreForms = {
  storeId: new RegExp(`^store-(?:${UUID}|[A-Za-z0-9_-]{24})$`),
  cloudAgentId: new RegExp(`^ks-(?:[a-z][a-z0-9-]*-)?${UUID}$`),
  accountScopeId: /^(?:t[1-9]\d*-)?u[1-9]\d*$/,
  teamId: /^t[1-9]\d*$/,
  botId: new RegExp(`^(?:ob-)?${UUID}$`),
} as const;

export const parseAgentStoreId = (value: unknown): string | undefined =>
  typeof value === 'string' && agentStoreForms.storeId.test(value) ? value : undefined;

export const AGENT_STORE_MAX_BYTES = 100 * 1024 * 1024;

/** Names that the box, the backend and the pages share. */
export const agentStoreNames = {
  scopes: ['user', 'team', 'automation', 'self'],
  kinds: ['home', 'deployment', 'user', 'agent-serve'],
  listings: ['agent-stores', 'shared-agent-stores'],
  services: ['mivren_agent_stores', 'mivren_agent_stores_dev'],
  folders: ['files', 'skills'],
  hiddenFolder: '.mivren',
  root: STORE_ROOT,
  canvasRoots: [`${STORE_ROOT}/user/canvases`, `${STORE_ROOT}/automation/canvases`],
  canvasSourceFile: 'source.canvas.tsx',
  parentMarker: 'parent',
  configurations: ['agent_store_sync_client_config', 'cloud_agent_fuse_probe_fast_path'],
  queryKeys: ['shareId', 'storeId'],
  environment: ['MIVREN_AGENT_STORE_SHARED_PATHS', 'MIVREN_AGENT_STORE_FILES_DIR'],
} as const;

/** Finds the mentions of stored files in a text. */
export const agentStoreReferences = () => new RegExp(`@agentstore\\((${STORE_ROOT}/[^()\\s]+)\\)`, 'g');
