import { text } from '../../../foundation/validate/namedValidators.ts';
import { rpcArray, rpcOptional } from '../../../foundation/validate/rpcValidator.ts';
import { BOX_MCP_TIMEOUT_MS, type BoxMcpServer, boxMcpServers, loadedMcpServers } from '../boxConnectors.ts';
import {
  MCP_APP_TOOL_TIMEOUT_MS,
  mcpAppCard,
  type McpAppPageReply,
  mcpAppPageReply,
  mcpAppToolCall,
  type McpAppToolReply,
  mcpAppToolReply,
} from '../mcpApps.ts';
import { forPerson, inBackground } from '../methodDeclaration.ts';

export const connectorMethods = {
  installMcpEntry: forPerson().anyRecord,
  updateMcpPluginInstall: forPerson().anyRecord,
  removeMcpServer: forPerson().anyRecord,
  uninstallMcpPlugin: forPerson().anyRecord,
  authenticateMcpServer: forPerson({ agentField: 'requestingAgentId' }).anyRecord,
  renameMcpAccount: forPerson().anyRecord,
  removeMcpAccount: forPerson().anyRecord,
  setMcpCustomInstructions: forPerson().anyRecord,
  toggleMcpToolDisabled: forPerson().anyRecord,
  readMcpAppResource: forPerson<McpAppPageReply>({ reply: mcpAppPageReply }).args({
    ...mcpAppCard,
    resourceUri: text,
  }),
  callMcpAppTool: forPerson<McpAppToolReply>({
    reply: mcpAppToolReply,
    timeoutMs: MCP_APP_TOOL_TIMEOUT_MS,
  }).args(mcpAppToolCall),
  completeMcpOAuth: forPerson({ servedBy: 'box' }).anyRecord,
  getMcpState: inBackground().noArgs,
  getMcpCatalog: inBackground().noArgs,
  getEffectiveMcpPlugins: inBackground().anyRecord,
  getMcpPluginLogo: inBackground().anyRecord,
  listMcpServerTools: inBackground().anyRecord,
  /** Gives the box the servers that it runs, in place of those it had. The text holds secrets. */
  refreshMcp: inBackground<{ missingPluginFiles: string[] }>({ reply: loadedMcpServers }).args({
    mcpConfigJson: text,
  }),
  listBoxMcpServers: inBackground<{ servers: BoxMcpServer[] }>({
    reply: boxMcpServers,
    timeoutMs: BOX_MCP_TIMEOUT_MS,
  }).args({ serverIdentifiers: rpcOptional(rpcArray(text)) }),
};
