import type { JsonValue } from '../../../foundation/validate/json.ts';
import { anyValue, text } from '../../../foundation/validate/namedValidators.ts';
import { rpcOptional, rpcRecord } from '../../../foundation/validate/rpcValidator.ts';
import { BOX_MCP_TIMEOUT_MS } from '../boxConnectors.ts';
import { gatewayPauseArgs } from '../gatewayPause.ts';
import { withoutDemand } from '../methodDeclaration.ts';

/** Pages can't call these. */
export const hostOnlyMethods = {
  setSenderMachineId: withoutDemand().args({ machineId: text }),
  setGatewayPaused: withoutDemand<{ paused: boolean }>().args(gatewayPauseArgs),
  noteNetworkReturn: withoutDemand<{ reconnecting: boolean }>().noArgs,
  noteBoxAsleep: withoutDemand().noArgs,
  reconnectGateway: withoutDemand().noArgs,
  noteBackendReturn: withoutDemand().noArgs,
  noteTeamChanged: withoutDemand().noArgs,
  /** Answers the JSON of an `McpResult`. */
  executeBoxMcpTool: withoutDemand<JsonValue>({
    nameInBox: 'executeMcpTool',
    timeoutMs: BOX_MCP_TIMEOUT_MS,
  }).args({
    serverIdentifier: text,
    toolName: text,
    args: rpcRecord(anyValue),
    toolCallId: text,
    agentId: rpcOptional(text),
  }),
  /** Answers the JSON of a `ReadTambMcpResourceResponse`. */
  readBoxMcpResource: withoutDemand<JsonValue>({
    nameInBox: 'readMcpResource',
    timeoutMs: BOX_MCP_TIMEOUT_MS,
  }).args({ serverIdentifier: text, uri: text }),
};
