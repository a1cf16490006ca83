/** Under which key a server's rules stand among the tool permissions. */
export const mcpToolPermissionScope = (serverId: string): string => `mcp:${serverId}`;

const ORVO_PREFIX = 'orvo:';

/** What the product itself serves has no number, so its identifier stands for it. */
export const orvoServerId = (serverIdentifier: string): string => `${ORVO_PREFIX}${serverIdentifier}`;
/** Null for the id of any other server. */
export const orvoIdentifierOf = (serverId: string): string | null =>
  serverId.startsWith(ORVO_PREFIX) ? serverId.slice(ORVO_PREFIX.length) : null;

/** The product's own SharePoint connector, to read and to write. It is there for everybody, in no listing. */
export const SHAREPOINT_IDENTIFIERS = { read: 'user-sharepoint-quav', write: 'user-sharepoint_rw-quav' };
