/** Under which key a server's rules stand among the tool permissions. */
export const mcpToolPermissionScope = (serverId: string): string => `mcp:${serverId}`;

const ORVO_PREFIX = 'orvo:';

/** What the product itself serves has no number, so its identifier stands for it. */
export const orvoServerId = (serverIdentifier: string): string => `${ORVO_PREFIX}${serverIdentifier}`;
/** Null for the id of any other server. */
export const orvoIdentifierOf = (serverId: string): string | null =>
  serverId.startsWith(ORVO_PREFIX) ? serverId.slice(ORVO_PREFIX.length) : null;
