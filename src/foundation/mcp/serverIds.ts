/** The key of a server's rules among the tool permissions. */
export const mcpToolPermissionScope = (serverId: string): string => `mcp:${serverId}`;

const ORVO_PREFIX = 'orvo:';

/** The product's own servers have no number, so their ids hold their identifier instead. */
export const orvoServerId = (serverIdentifier: string): string => `${ORVO_PREFIX}${serverIdentifier}`;
/** Null for the id of any other server. */
export const orvoIdentifierOf = (serverId: string): string | null =>
  serverId.startsWith(ORVO_PREFIX) ? serverId.slice(ORVO_PREFIX.length) : null;

/** The product's own SharePoint connector, to read and to write. Everybody has it, but no listing shows it. */
export const SHAREPOINT_IDENTIFIERS = { read: 'user-sharepoint-quav', write: 'user-sharepoint_rw-quav' };
