import type { McpServerSummary } from '../../../contracts/host/connectors.ts';
import type { SlackThreadRef } from '../../../foundation/model/connectors/slackThread.ts';
import type { CatalogEntry } from '../catalog/catalogEntry.ts';
import { catalogRowInstallState, serversByName } from '../catalog/installState.ts';
import { NativePluginPage } from '../native/NativePluginPage.tsx';
import { PluginDetailView } from '../plugin-detail/PluginDetailView.tsx';
import { useBotSkills } from './browse/BotSkillsList.tsx';
import { useMarketplace } from './marketplaceContext.ts';
import { pluginGridRows } from './model/gridRows.ts';
import { useOwnUserId } from './useOwnUserId.ts';

interface PluginDetailPaneProps {
  entry: CatalogEntry;
  /** The server from which the user came. */
  cameFrom?: McpServerSummary | undefined;
  intent?: 'connect' | undefined;
  slackThread?: SlackThreadRef | undefined;
}

/** The page of a plugin, with what the account has of it. */
export const PluginDetailPane = (props: PluginDetailPaneProps) =>
  props.entry.native ? (
    <NativePluginPage entry={props.entry} intent={props.intent} />
  ) : (
    <InstallablePluginPane {...props} />
  );

function InstallablePluginPane({ entry, cameFrom, intent, slackThread }: PluginDetailPaneProps) {
  const { data, actions, agentId } = useMarketplace();
  const { servers, catalog, effectivePlugins, installCounts } = data;
  const state = catalogRowInstallState(entry, servers, serversByName(servers), effectivePlugins);
  const plugin = effectivePlugins.get(entry.id);
  const ownUserId = useOwnUserId(plugin?.teamPublisher?.teamId);
  const canUnpublish = plugin?.unpublishableFromTeamId !== undefined;
  const botSkills = useBotSkills(canUnpublish ? agentId : null);
  const isPublishedByViewer =
    canUnpublish &&
    ((ownUserId !== undefined && ownUserId === plugin.teamPublisher?.userId) ||
      botSkills?.some(
        (skill) =>
          skill.source === 'plugin' && skill.pluginId === entry.id && skill.publishedByCurrentUser === true,
      ) === true);
  const gridRow = pluginGridRows(servers, catalog, effectivePlugins).find(
    (row) => row.kind === 'plugin' && row.entry.id === entry.id,
  );

  const server = cameFrom ?? state.server;
  const isOwnServer =
    server !== undefined &&
    server.servedBy !== 'orvo' &&
    (state.isInstalled || server === cameFrom || server.mivrenScmProvider !== undefined);
  const { orvoTwin } = state;
  const accountSlots = [
    ...(server ? servers.filter(({ id }) => id === server.id) : []),
    ...(orvoTwin && orvoTwin.id !== server?.id ? [orvoTwin] : []),
  ];
  const activity = actions.activities.get(entry.id);
  const isBusy = activity !== undefined || accountSlots.some(({ id }) => actions.busyServerIds.has(id));
  return (
    <PluginDetailView
      entry={entry}
      installedPlugin={state.plugin}
      installedServer={isOwnServer ? server : undefined}
      installMode={state.plugin ? undefined : gridRow?.installMode}
      accountSlots={state.isInstalled || isOwnServer ? accountSlots : orvoTwin ? [orvoTwin] : []}
      pluginServers={servers.filter(({ pluginId }) => pluginId === entry.id)}
      accountActions={actions.accountActionsFor(slackThread)}
      activity={activity}
      intent={intent}
      isBusy={isBusy}
      isChecking={data.isInstallStatePending && !data.hasInstalledFailed}
      isUninstallPending={activity === 'removing'}
      onAdd={() => void actions.add(entry, { entryPoint: 'plugin_detail', slackThread })}
      onUninstall={() => server && void actions.uninstall(server)}
      onUninstallPlugin={() => void actions.uninstallPlugin(entry)}
      onEditSetup={
        gridRow && entry.fields && !data.isInstallStatePending ? () => actions.openSetup(entry) : undefined
      }
      onUnpublish={
        // A Bot does the unpublishing.
        canUnpublish && agentId !== null
          ? () => void actions.unpublishPlugin(entry, { isPublishedByViewer })
          : undefined
      }
      isPublishedByViewer={isPublishedByViewer}
      teammateCount={installCounts[entry.id]}
    />
  );
}
