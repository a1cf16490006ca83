import type { JsonObject } from '@bufbuild/protobuf';
import type { McpListingStatus } from '../../../foundation/mcp/serverStatus.ts';

export interface McpTool {
  name: string;
  /** The server that has it. */
  providerIdentifier: string;
  description?: string;
  inputSchema?: JsonObject;
  annotations?: JsonObject;
}

/** What backend or box say of one server. */
export interface ListedServer extends McpListingStatus {
  serverIdentifier: string;
  /** The configured row, where each of its accounts is listed by itself. */
  rowServerIdentifier: string;
  tools: McpTool[];
}

export interface McpToolCall {
  providerIdentifier: string;
  /** By which the user's rules know the tool. */
  toolName: string;
  /** By which the server does. */
  name: string;
  args: JsonObject;
  toolCallId: string;
  argumentsRepaired?: boolean;
}
