import type {
  AuthCompletion,
  McpListingState,
  McpServerSummary,
} from '../../../../contracts/host/connectors.ts';
import {
  DEFAULT_MCP_ACCOUNT_KEY,
  normalizeMcpAccountKey,
} from '../../../../foundation/model/connectors/mcpAccountKey.ts';

/** One account of a server, whatever the row that shows it is called. */
export interface ConnectorIdentity {
  serverIdentifier: string;
  accountKey?: string | undefined;
}

/** Rows of single accounts append the account to the server's identifier. */
const serverPartOf = (serverIdentifier: string) => serverIdentifier.replace(/#.*$/s, '');

export const accountKeyOf = ({ accountKey = '' }: { accountKey?: string | undefined }): string =>
  normalizeMcpAccountKey(accountKey) || DEFAULT_MCP_ACCOUNT_KEY;

/** Empty when nothing tells which server it is. */
export function connectorKeyOf(identity: ConnectorIdentity): string {
  const server = serverPartOf(identity.serverIdentifier);
  return server && `${server}\n${accountKeyOf(identity)}`;
}

/** What a key was made of. */
export function identityOfKey(key: string): { serverIdentifier: string; accountKey: string } {
  const [serverIdentifier = '', accountKey = DEFAULT_MCP_ACCOUNT_KEY] = key.split('\n');
  return { serverIdentifier, accountKey };
}

export const rowOfAccount = (
  state: McpListingState | undefined,
  serverId: string,
  accountKey: string,
): McpServerSummary | undefined => {
  const rows = state?.servers.filter(({ id }) => id === serverId) ?? [];
  return (
    rows.find((row) => accountKeyOf(row) === accountKeyOf({ accountKey })) ??
    (rows.length === 1 ? rows[0] : undefined)
  );
};

/** A completion may name its server by the row alone. */
export function identitiesOfCompletion(
  { serverId, serverIdentifier, accountKey }: AuthCompletion,
  state: McpListingState | undefined,
): ConnectorIdentity[] {
  const listed = state?.servers.filter(({ id }) => id === serverId).map((row) => row.serverIdentifier) ?? [];
  return [...new Set([...listed, ...(serverIdentifier ? [serverIdentifier] : [])])].map((identifier) => ({
    serverIdentifier: identifier,
    accountKey,
  }));
}
