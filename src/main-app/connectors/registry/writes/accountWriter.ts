import type { JsonObject } from '@bufbuild/protobuf';
import { createTaskQueue } from '../../../../foundation/tasks/taskQueue.ts';
import { withoutAbsent } from '../../../../foundation/withoutAbsent.ts';
import { ConnectorsMethods } from '../../../../proto/duzaziru/v1/connectors_pb.js';
import { PluginsMethods } from '../../../../proto/duzaziru/v1/plugins_pb.js';
import { serviceOf } from '../../../../proto/serviceOf.ts';
import { type BotClientDeps, botClient } from '../../../bot-services/clients/botClient.ts';
import type { EditedConfig } from './configEdits.ts';
import { storedServersIn } from '../storedServers.ts';
import { addRefused } from './refusals.ts';

/**
 * Writes the account's servers, plugins and connectors. Once the account has left, nothing is written to it, nor to the
 * next one.
 */
export interface McpAccountWriter {
  /**
   * Edits run one after the other, so that two quick ones both last. False: `edit` gave null, and nothing was written.
   */
  editConfig(edit: (config: EditedConfig) => EditedConfig | null): Promise<boolean>;
  installPlugin(of: { pluginId: string; variables: JsonObject; allowMissingSecrets: boolean }): Promise<void>;
  updatePluginInstall(of: {
    pluginId: string;
    variables: JsonObject;
    mergeWithStored: boolean;
  }): Promise<void>;
  uninstallPlugin(pluginId: string): Promise<void>;
  setOrvoConnectorEnabled(serverIdentifier: string, enabled: boolean): Promise<void>;
}

const WriterService = serviceOf('duzaziru.v1.DashboardService', ConnectorsMethods, PluginsMethods);

/** The backend fetches the plugin before it answers. */
const PLUGIN_TIMEOUT_MS = 60_000;

export interface AccountWriterDeps extends BotClientDeps {
  /** Set where somebody else manages the account's own servers. Plugins can be installed and removed all the same. */
  configEdits?: 'refuse';
}

export function createMcpAccountWriter(deps: AccountWriterDeps): McpAccountWriter {
  const { service, callOptions } = botClient(WriterService, deps);
  const pluginOptions = { timeoutMs: PLUGIN_TIMEOUT_MS };
  const inOrder = createTaskQueue();

  async function getConfigForEdit(): Promise<EditedConfig> {
    const request = { teamScope: false, redactSecrets: true };
    const { configJson, serverMetadataByName } = await service().getMcpConfig(request, callOptions);
    const servers = storedServersIn(configJson);
    // Writing over what can't be read would delete it.
    if (!servers) throw addRefused('Your stored MCP servers can’t be read, so nothing was changed.');
    const ids = Object.entries(serverMetadataByName).map(([name, { serverId }]) => [name, serverId]);
    return { servers, idsByName: Object.fromEntries(ids) };
  }

  return {
    editConfig: (edit) =>
      inOrder.run(async () => {
        if (deps.configEdits === 'refuse') throw addRefused('Your MCP servers can’t be changed from here.');
        const edited = edit(await getConfigForEdit());
        if (!edited) return false;
        const configJson = JSON.stringify({ mcpServers: edited.servers });
        const serverIdsByName = { ...edited.idsByName };
        await service().setMcpConfig({ teamScope: false, configJson, serverIdsByName }, callOptions);
        return true;
      }),
    async installPlugin({ pluginId, variables, allowMissingSecrets }) {
      const given = Object.keys(variables).length > 0 ? variables : undefined;
      await service().installUserPlugin(
        {
          pluginId: BigInt(pluginId),
          ...withoutAbsent({ variables: given, allowMissingSecrets: allowMissingSecrets || undefined }),
        },
        pluginOptions,
      );
    },
    async updatePluginInstall({ pluginId, variables, mergeWithStored }) {
      await service().updateUserPluginInstall(
        { pluginId: BigInt(pluginId), variables, ...(mergeWithStored && { mergeWithStored }) },
        pluginOptions,
      );
    },
    async uninstallPlugin(pluginId) {
      await service().uninstallUserPlugin({ pluginId: BigInt(pluginId) }, pluginOptions);
    },
    async setOrvoConnectorEnabled(serverIdentifier, enabled) {
      await service().setOrvoConnectorEnabled({ serverIdentifier, enabled }, callOptions);
    },
  };
}
