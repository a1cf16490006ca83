import { Code } from '@connectrpc/connect';
import type { EffectivePlugin } from '../../../../contracts/host/connectors.ts';
import type { TrackedDesktopSettingsStore } from '../../../../main-core/settings/trackedSettingsStore.ts';
import type { FencedAccount } from '../../../accounts/accountFence.ts';
import { isConnectError } from '../../../accounts/backend/connectErrors.ts';
import { reportMcpFailure } from '../../reportMcpFailure.ts';
import { isTurnedOff } from '../displayRows.ts';
import type { McpDisplayServer } from '../displayServer.ts';
import type { McpAccountWriter } from './accountWriter.ts';

export interface PluginBackfillDeps {
  account: Pick<FencedAccount, 'hasLeft'>;
  settings: Pick<TrackedDesktopSettingsStore, 'getMcpPluginsBackfilled' | 'setMcpPluginsBackfilled'>;
  writer: Pick<McpAccountWriter, 'installPlugin'>;
  readEffectivePlugins(): Promise<EffectivePlugin[]>;
  onInstalled(): Promise<unknown>;
}

/** The backend has decided, and wouldn't say anything else next time. */
const REFUSALS = [Code.NotFound, Code.PermissionDenied, Code.InvalidArgument, Code.FailedPrecondition];

/**
 * Some accounts have a plugin's connectors without the plugin, which then seems not to be installed. It is added once
 * for each account: if the user removes it later, it stays removed.
 */
export function createPluginBackfill(deps: PluginBackfillDeps): (rows: readonly McpDisplayServer[]) => void {
  const { account, settings, writer } = deps;
  let isRunning = false;

  async function backfillAccountPluginInstalls(rows: readonly McpDisplayServer[]): Promise<void> {
    const known = new Set((await deps.readEffectivePlugins()).map(({ pluginId }) => pluginId));
    const missing = new Set(
      rows
        // Adding the plugin might turn it on again.
        .filter((row) => !isTurnedOff(row))
        .flatMap(({ pluginId, isTeamServer, managedByTeamPluginPolicy, servedBy }) => {
          const isOwn = !isTeamServer && !managedByTeamPluginPolicy && servedBy !== 'orvo';
          return pluginId && isOwn && !known.has(pluginId) ? [pluginId] : [];
        }),
    );
    let [hasInstalled, isComplete] = [false, true];
    for (const pluginId of missing) {
      try {
        await writer.installPlugin({ pluginId, variables: {}, allowMissingSecrets: false });
        hasInstalled = true;
      } catch (error) {
        reportMcpFailure('account-install-backfill', error);
        isComplete &&= isConnectError(error, ...REFUSALS);
      }
    }
    if (account.hasLeft()) return;
    if (isComplete) settings.setMcpPluginsBackfilled(true);
    if (hasInstalled) await deps.onInstalled();
  }

  return (rows) => {
    if (isRunning || settings.getMcpPluginsBackfilled()) return;
    isRunning = true;
    // After a failure, the next start tries again.
    backfillAccountPluginInstalls(rows).catch((error: unknown) =>
      reportMcpFailure('account-install-backfill', error),
    );
  };
}
