import {
  isCommandServer,
  type McpServerConfig,
  mcpServerConfig,
} from '../../../../foundation/mcp/mcpConfig.ts';
import { isSameMcpServer } from '../../../../foundation/mcp/sameServer.ts';
import { addRefused } from './refusals.ts';

export interface EditedConfig {
  /** As stored: an entry may hold more than this build understands. */
  servers: Readonly<Record<string, unknown>>;
  /** Lets the servers that stay keep their ids, and with them their sign-ins. */
  idsByName: Readonly<Record<string, number>>;
}

/** People don't tell servers apart by case or by the blanks around a name. */
const keyOf = (name: string) => name.trim().toLowerCase();

/** The new servers come last. One that replaces a server of the same name takes over its id. */
export function withServers(
  { servers, idsByName }: EditedConfig,
  added: Readonly<Record<string, McpServerConfig>>,
  existing: 'refuse' | 'replace',
): EditedConfig {
  const kept = new Map(Object.entries(servers));
  const ids = new Map(Object.entries(idsByName));
  const next = Object.entries(added).map(([name, config]): [string, unknown] => {
    const known = Object.keys(servers).find((other) => keyOf(other) === keyOf(name));
    if (known === undefined) return [name, config];
    if (existing === 'refuse') throw addRefused(`An MCP server named "${name}" already exists.`);
    kept.delete(known);
    const id = ids.get(known);
    ids.delete(known);
    if (id !== undefined) ids.set(name, id);
    return [name, successorOf(servers[known], config)];
  });
  return { servers: Object.fromEntries([...kept, ...next]), idsByName: Object.fromEntries(ids) };
}

/** Null when no server has the id. */
export function withoutServer({ servers, idsByName }: EditedConfig, serverId: string): EditedConfig | null {
  const name = Object.keys(idsByName).find((one) => String(idsByName[one]) === serverId);
  if (name === undefined || !Object.hasOwn(servers, name)) return null;
  const { [name]: _server, ...otherServers } = servers;
  const { [name]: _id, ...otherIds } = idsByName;
  return { servers: otherServers, idsByName: otherIds };
}

/** Keeps what was entered for the old server only if the new one is the same: no other server may get its secrets. */
function successorOf(before: unknown, after: McpServerConfig): McpServerConfig {
  const checked = mcpServerConfig.check(before, []);
  if (!checked.ok || !isSameMcpServer(checked.value, after)) return after;
  const old = checked.value;
  if (isCommandServer(old)) return { ...(old.env && { env: old.env }), ...after };
  const { headers, auth, tls } = old;
  return { ...(headers && { headers }), ...(auth && { auth }), ...(tls && { tls }), ...after };
}
