import type { MessageInitShape } from '@bufbuild/protobuf';
import { isOneOf } from '../../foundation/validate/records.ts';
import { withoutAbsent } from '../../foundation/withoutAbsent.ts';
import {
  ConnectorsMethods,
  type ListTambMcpToolsResponse_Server,
  McpSignOutReason,
  type ReadTambMcpResourceResponse,
  type ValidateMcpTokensRequest_EntrySchema,
  type ValidateMcpTokensResponse_Entry,
} from '../../proto/duzaziru/v1/connectors_pb.js';
import type { McpResult } from '../../proto/duzaziru/v1/mcp_calls_pb.js';
import { serviceOf } from '../../proto/serviceOf.ts';
import { type BotClientDeps, botClient } from '../bot-services/clients/botClient.ts';
import type { ListedServer, McpToolCall } from './tools/mcpTool.ts';

export const ConnectorsService = serviceOf('duzaziru.v1.DashboardService', ConnectorsMethods);

/** Runs the servers that have an address. */
export interface BackendMcpExec {
  /** With a configuration, its servers instead of the account's. */
  listTools(servers: readonly string[], mcpConfigJson?: string): Promise<ListedServer[]>;
  executeTool(call: McpToolCall & { agentId: string; mcpConfigJson?: string }): Promise<McpResult>;
  readResource(of: {
    serverIdentifier: string;
    uri: string;
    agentId?: string;
    mcpConfigJson?: string;
  }): Promise<ReadTambMcpResourceResponse>;
  /** The answer leaves out tokens that the backend doesn't know. */
  validateTokens(
    entries: readonly MessageInitShape<typeof ValidateMcpTokensRequest_EntrySchema>[],
  ): Promise<ValidateMcpTokensResponse_Entry[]>;
}

const LISTING_STATES = ['connected', 'needsAuth', 'loading', 'error'] as const;
/** A server may work for as long as it needs; this ends a call that nobody answers any more. */
const TOOL_TIMEOUT_MS = 300_000;
const LISTING_TIMEOUT_MS = 120_000;

export function createDashboardTambBackendMcpExec(deps: BotClientDeps): BackendMcpExec {
  const { service, callOptions } = botClient(ConnectorsService, deps);
  return {
    async listTools(serverIdentifiers, mcpConfigJson) {
      const { servers } = await service().listTambMcpTools(
        { serverIdentifiers: [...serverIdentifiers], ...withoutAbsent({ mcpConfigJson }) },
        { timeoutMs: LISTING_TIMEOUT_MS },
      );
      return servers.map(listedServerOf);
    },
    executeTool: ({ providerIdentifier, name, args, toolCallId, agentId, mcpConfigJson }) =>
      service().executeTambMcpTool(
        {
          serverIdentifier: providerIdentifier,
          toolName: name,
          args,
          toolCallId,
          agentId,
          ...withoutAbsent({ mcpConfigJson }),
        },
        { timeoutMs: TOOL_TIMEOUT_MS },
      ),
    readResource: (of) => service().readTambMcpResource(of, { timeoutMs: TOOL_TIMEOUT_MS }),
    async validateTokens(entries) {
      return (await service().validateMcpTokens({ entries: [...entries] }, callOptions)).entries;
    },
  };
}

function listedServerOf(wire: ListTambMcpToolsResponse_Server): ListedServer {
  const { serverIdentifier, rowServerIdentifier, status, statusDetail, signOut } = wire;
  const statusReason =
    wire.statusReason || (signOut?.reason ? McpSignOutReason[signOut.reason]?.toLowerCase() : undefined);
  return {
    serverIdentifier,
    rowServerIdentifier: rowServerIdentifier || serverIdentifier,
    // A state that only a newer backend knows must not read as a server that works.
    status: isOneOf(LISTING_STATES, status) ? status : 'error',
    ...(statusDetail && { statusDetail }),
    ...(statusReason && { statusReason }),
    tools: wire.tools.map(({ name, description, inputSchema, annotations }) => ({
      name,
      providerIdentifier: serverIdentifier,
      ...(description && { description }),
      ...withoutAbsent({ inputSchema, annotations }),
    })),
  };
}
