import type { JsonObject } from '@bufbuild/protobuf';
import type {
  EffectivePlugin,
  PluginInstallField,
  PluginListing,
} from '../../../../contracts/host/connectors.ts';
import type { ArgsOf } from '../../../../contracts/host/mainEdge.ts';
import { EdgeCallFailure } from '../../../../foundation/edge/edgeCallFailure.ts';
import { createKeyedTaskQueue } from '../../../../foundation/tasks/taskQueue.ts';
import type { McpDisplayServer } from '../displayServer.ts';
import type { AccountServers } from '../accountServers.ts';
import { reportMcpFailure } from '../../reportMcpFailure.ts';
import type { McpAccountWriter } from './accountWriter.ts';
import { McpConfigRefusal } from './refusals.ts';

/** The Bot reads this error and asks the user. */
export function missingRequiredFieldsError(
  pluginName: string,
  missing: readonly Pick<PluginInstallField, 'label' | 'key'>[],
): McpConfigRefusal {
  const fields = missing.map(({ label, key }) => ({ label, key }));
  const labels = fields.map(({ label }) => label).join(', ');
  const keys = fields.map(({ key }) => key).join(', ');
  return new McpConfigRefusal(
    { kind: 'missing_required_fields', pluginName, fields },
    `"${pluginName}" needs a value for ${labels} before it can be installed. Ask the user for it and pass it in "values" (key${fields.length > 1 ? 's' : ''}: ${keys}), then try again.`,
  );
}

const TEAM_REQUIRED = "This plugin is required by the user's team and can't be uninstalled.";

export interface PluginWriteDeps {
  writer: McpAccountWriter;
  accountServers: Pick<AccountServers, 'last' | 'readAnew'>;
  readPlugin(pluginId: string): Promise<PluginListing | null>;
  readEffectivePlugins(): Promise<EffectivePlugin[]>;
}

/** Installs, changes and removes plugins: the writes of one plugin in the order in which they were asked for. */
export function createPluginWrites({ writer, accountServers, ...deps }: PluginWriteDeps) {
  const inPluginWriteOrder = createKeyedTaskQueue();

  async function requireUninstallable(pluginId: string): Promise<McpDisplayServer[]> {
    const unlessFailed = <T>(read: Promise<T>): Promise<T | null> =>
      read.catch((error: unknown) => {
        reportMcpFailure('uninstall-check', error);
        return null;
      });
    const [config, plugins] = await Promise.all([
      unlessFailed(accountServers.readAnew()).then((read) => read ?? accountServers.last()),
      unlessFailed(deps.readEffectivePlugins()),
    ]);
    if (!config && !plugins)
      throw new McpConfigRefusal({ kind: 'team_policy_unavailable' }, 'team_policy_unavailable');
    const rows = config?.servers.filter((row) => row.pluginId === pluginId) ?? [];
    const mode = plugins?.find((plugin) => plugin.pluginId === pluginId)?.installMode;
    if (rows.some(({ isRequired }) => isRequired) || mode === 'team-required')
      throw new McpConfigRefusal({ kind: 'team_required' }, TEAM_REQUIRED);
    return rows;
  }

  return {
    installEntry: ({ entryId, values = {}, ...options }: ArgsOf<'installEntry'>) =>
      inPluginWriteOrder.run(entryId, async () => {
        const plugin = /^[1-9]\d*$/.test(entryId) ? await deps.readPlugin(entryId) : null;
        if (!plugin)
          throw new McpConfigRefusal(
            { kind: 'unknown_plugin', pluginId: entryId },
            'This plugin isn’t in the marketplace any more.',
          );
        // The page may have listed it long ago.
        if (plugin.teamAdminInstallBlocked)
          throw new EdgeCallFailure({
            code: 'mcp-config/admin-blocked',
            detail: 'The team’s administrator doesn’t allow this plugin.',
          });
        const missing = (plugin.fields ?? []).filter(
          ({ key, isRequired, isSecret, defaultValue }) =>
            isRequired &&
            defaultValue === undefined &&
            (values[key] === undefined || values[key] === '') &&
            !(isSecret && options.omitsSecretFields),
        );
        // The team has given the values, and the user needn't know them.
        if (missing.length > 0 && !options.hasTeamConfiguredVariables)
          throw missingRequiredFieldsError(plugin.displayName, missing);
        await writer.installPlugin({
          pluginId: entryId,
          variables: values as JsonObject,
          allowMissingSecrets: options.omitsSecretFields === true,
        });
      }),

    updatePluginInstall: ({ pluginId, values, mergeWithStored = false }: ArgsOf<'updatePluginInstall'>) =>
      inPluginWriteOrder.run(pluginId, () =>
        writer.updatePluginInstall({ pluginId, variables: values as JsonObject, mergeWithStored }),
      ),

    /** Answers the rows that were removed with it. */
    uninstallPlugin: (pluginId: string) =>
      inPluginWriteOrder.run(pluginId, async () => {
        const rows = await requireUninstallable(pluginId);
        await writer.uninstallPlugin(pluginId);
        return rows.filter(({ isTeamServer }) => !isTeamServer);
      }),
  };
}
