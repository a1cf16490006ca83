import { BLOCKED_PLUGINS_EVENT } from '../../contracts/host/telemetry/events/connectors.ts';
import { brandLiteralEnum } from '../../foundation/log/telemetryValues.ts';
import { mcpServerConfig } from '../../foundation/mcp/mcpConfig.ts';
import { McpServerNameRefusal, validateMcpServerName } from '../../foundation/mcp/serverName.ts';
import { isAllowedMcpServerUrl } from '../../foundation/mcp/serverUrl.ts';
import { parseJsonOrUndefined } from '../../foundation/validate/json.ts';
import type { MainEdgeHandlers } from '../hostArea.ts';
import type { Telemetry } from '../telemetry/telemetry.ts';
import type { AccountConnectors } from './accountConnectors.ts';
import { listServerTools } from './tools/serverTools.ts';
import { addRefused } from './registry/writes/refusals.ts';

/** What pages ask of the account's connectors. An answer for an account that has left meanwhile is withheld. */
export function connectorHandlers(
  getConnectors: () => AccountConnectors,
  telemetry: Telemetry,
): Partial<MainEdgeHandlers> {
  const ofAccount = async <Reply>(ask: (connectors: AccountConnectors) => Promise<Reply>): Promise<Reply> => {
    const connectors = getConnectors();
    const reply = await ask(connectors);
    connectors.account.requireHere();
    return reply;
  };
  return {
    getMcpState: () => ofAccount(({ registry }) => registry.listServersForDisplay()),
    noteMcpCredentialsChanged: () => ofAccount(async ({ registry }) => registry.noteCredentialsChanged()),
    getOrvoBotAgentMcpServers: ({ agentId, sessionId }) =>
      ofAccount(({ registry }) => registry.listOrvoBotAgentServers(agentId, sessionId)),
    listMcpServerTools: ({ serverId }) => ofAccount((connectors) => listServerTools(connectors, serverId)),

    addMcpServer: ({ name, configJson }) =>
      ofAccount(({ registry }) =>
        registry.addServersToAccount({ [nameOf(name)]: serverOf(configJson) }, 'refuse'),
      ),
    removeMcpServer: ({ serverId }) => ofAccount(({ registry }) => registry.removeServer(serverId)),
    setOrvoConnectorEnabled: ({ serverId, enabled }) =>
      ofAccount(({ registry }) => registry.setOrvoConnectorEnabled(serverId, enabled)),

    getMcpCatalog: () => ofAccount(({ catalogue }) => catalogue.read()),
    refreshMcpCatalog: () => ofAccount(({ catalogue }) => catalogue.refresh()),
    getEffectivePlugins: () => ofAccount(({ readEffectivePlugins }) => readEffectivePlugins()),
    installEntry: (entry) => ofAccount(({ registry }) => registry.installEntry(entry)),
    updatePluginInstall: (change) => ofAccount(({ registry }) => registry.updatePluginInstall(change)),
    uninstallPlugin: ({ pluginId, deferListing }) =>
      ofAccount(({ registry }) => registry.uninstallPlugin(pluginId, deferListing)),
    /** The plugin's publisher has taken it back, so its servers may be gone. */
    reconcileUnpublishedPlugin: () =>
      ofAccount(async ({ registry, catalogue }) => {
        await catalogue.refresh();
        return registry.reload();
      }),
    async countBlockedCatalogPlugins({ stage, pluginIds }) {
      telemetry.record(BLOCKED_PLUGINS_EVENT, 'info', {
        stage: brandLiteralEnum(stage),
        plugin_count: pluginIds.length,
      });
    },
  };
}

function nameOf(name: string): string {
  try {
    return validateMcpServerName(name);
  } catch (error) {
    throw error instanceof McpServerNameRefusal ? addRefused(error.message) : error;
  }
}

function serverOf(configJson: string) {
  const checked = mcpServerConfig.check(parseJsonOrUndefined(configJson), []);
  if (!checked.ok) throw addRefused('This isn’t the configuration of an MCP server.');
  if ('url' in checked.value && !isAllowedMcpServerUrl(checked.value.url))
    throw addRefused('This address can’t be used for an MCP server.');
  return checked.value;
}
