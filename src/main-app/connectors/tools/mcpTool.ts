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
  /** The user's rules know the tool by this name. */
  toolName: string;
  /** The server knows the tool by this name. */
  name: string;
  args: JsonObject;
  toolCallId: string;
  argumentsRepaired?: boolean;
}
