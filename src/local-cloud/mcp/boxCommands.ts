import { create, toJson } from '@bufbuild/protobuf';
import type { BoxMcpServer } from '../../contracts/coordinator/boxConnectors.ts';
import { type McpConfig, parseMcpConfig } from '../../foundation/mcp/mcpConfig.ts';
import { ReadTambMcpResourceResponseSchema } from '../../proto/duzaziru/v1/connectors_pb.js';
import { McpResultSchema } from '../../proto/duzaziru/v1/mcp_calls_pb.js';
import { checkedCommands, type GatewayCommands } from '../gateway/command.ts';
import type { CloudParts } from '../parts.ts';
import type { CloudAccount } from '../world/accounts.ts';
import { Refused } from '../world/refused.ts';
import { type CloudServer, serversOf } from './accountServers.ts';
import { executor } from './connectorMethods.ts';

/** The servers that the app has given the box to run. */
const loadedOf = (account: CloudAccount) =>
  account.keep<McpConfig>('mcp servers of the box', () => ({ mcpServers: {} }));

export function boxServersOf(account: CloudAccount, parts: CloudParts): CloudServer[] {
  const known = serversOf(account, parts);
  return Object.entries(loadedOf(account).mcpServers).flatMap(([serverIdentifier, config]) => {
    const server = known.find((one) => one.serverIdentifier === serverIdentifier);
    return server ? [{ ...server, config }] : [];
  });
}

/** The box runs the command servers. */
export function mcpBoxCommands(parts: CloudParts): GatewayCommands {
  const requireServer = (account: CloudAccount, serverIdentifier: string) => {
    const server = boxServersOf(account, parts).find((one) => one.serverIdentifier === serverIdentifier);
    if (!server) throw new Refused('not-found', `The box runs no server “${serverIdentifier}”.`);
    return server;
  };
  return checkedCommands({
    refreshMcp({ mcpConfigJson }, { account }) {
      const config = parseMcpConfig(mcpConfigJson);
      if (!config) throw new Refused('invalid', 'The servers’ configuration is invalid.');
      loadedOf(account).mcpServers = config.mcpServers;
      return { missingPluginFiles: [] };
    },
    async listBoxMcpServers({ serverIdentifiers }, { account }) {
      if (parts.habits.mcp?.boxNeverLists) await new Promise(() => {});
      const { listServer } = await executor();
      const servers = boxServersOf(account, parts)
        .filter((server) => serverIdentifiers?.includes(server.serverIdentifier) ?? true)
        .map(async (server): Promise<BoxMcpServer> => {
          const listed = await listServer(account, server);
          return {
            ...listed,
            toolCount: listed.tools.length,
            tools: listed.tools.map(({ name, description, inputSchema, annotations }) => ({
              name,
              inputSchema,
              ...(description && { description }),
              ...(annotations && { annotations: { ...annotations } }),
            })),
          };
        });
      return { servers: await Promise.all(servers) };
    },
    async executeBoxMcpTool({ serverIdentifier, toolName, args }, { account }) {
      const { callToolForWire } = await executor();
      const server = requireServer(account, serverIdentifier);
      const result = await callToolForWire(account, server, { name: toolName, args });
      return toJson(McpResultSchema, create(McpResultSchema, result));
    },
    async readBoxMcpResource({ serverIdentifier, uri }, { account }) {
      const { readResourceForWire } = await executor();
      const read = await readResourceForWire(account, requireServer(account, serverIdentifier), uri);
      return toJson(ReadTambMcpResourceResponseSchema, create(ReadTambMcpResourceResponseSchema, read));
    },
  });
}
