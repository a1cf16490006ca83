import { fromJson, type JsonObject } from '@bufbuild/protobuf';
import type { AccountScope } from '../../foundation/model/accounts/accountScope.ts';
import {
  type ReadTambMcpResourceResponse,
  ReadTambMcpResourceResponseSchema,
} from '../../proto/duzaziru/v1/connectors_pb.js';
import { type McpResult, McpResultSchema } from '../../proto/duzaziru/v1/mcp_calls_pb.js';
import { AccountChangedFailure } from '../accounts/backend/accountClients.ts';
import type { BoxArea } from '../box/area.ts';
import type { ListedServer, McpToolCall } from './tools/mcpTool.ts';

/** Runs the servers that are commands, in the user's box. */
export interface BoxMcpPort {
  /**
   * Replaces the servers that the box had. Answers with those that can't start yet, since their plugin hasn't arrived.
   */
  loadServers(mcpConfigJson: string): Promise<string[]>;
  listTools(servers: readonly string[]): Promise<ListedServer[]>;
  executeTool(call: McpToolCall & { agentId?: string }): Promise<McpResult>;
  readResource(of: { serverIdentifier: string; uri: string }): Promise<ReadTambMcpResourceResponse>;
}

const lenient = { ignoreUnknownFields: true };

/** Nothing of this account goes to the box of another, nor the other way round. A sleeping box is left asleep. */
export function createBoxMcpPort(
  { legs, accountScope }: Pick<BoxArea, 'legs' | 'accountScope'>,
  scope: AccountScope,
): BoxMcpPort {
  const inOwnBox = async <T>(call: (box: typeof legs.backgroundLegs) => Promise<T>): Promise<T> => {
    const requireOwn = () => {
      if (accountScope() !== scope)
        throw new AccountChangedFailure('The box belongs to another account now.');
    };
    requireOwn();
    const answer = await call(legs.backgroundLegs);
    requireOwn();
    return answer;
  };
  return {
    loadServers: async (mcpConfigJson) =>
      (await inOwnBox((box) => box.refreshMcp({ mcpConfigJson }))).missingPluginFiles,
    async listTools(servers) {
      const listed = await inOwnBox((box) => box.listBoxMcpServers({ serverIdentifiers: [...servers] }));
      return listed.servers.map(({ toolCount: _toolCount, ...server }) => ({
        ...server,
        rowServerIdentifier: server.serverIdentifier,
        tools: server.tools.map((tool) => ({
          ...(tool as typeof tool & { inputSchema?: JsonObject; annotations?: JsonObject }),
          providerIdentifier: server.serverIdentifier,
        })),
      }));
    },
    async executeTool({ providerIdentifier, name, args, toolCallId, agentId }) {
      const call = { serverIdentifier: providerIdentifier, toolName: name, args, toolCallId };
      const answer = await inOwnBox((box) => box.executeBoxMcpTool({ ...call, ...(agentId && { agentId }) }));
      return fromJson(McpResultSchema, answer as never, lenient);
    },
    async readResource(of) {
      const answer = await inOwnBox((box) => box.readBoxMcpResource(of));
      return fromJson(ReadTambMcpResourceResponseSchema, answer as never, lenient);
    },
  };
}
