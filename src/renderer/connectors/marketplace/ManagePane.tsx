import { useMemo } from 'react';
import { useClient } from '../../client/useClient.tsx';
import { useIsMounted } from '../../platform/behaviours/useIsMounted.ts';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { useNavigation } from '../../platform/navigation/views/NavigationProvider.tsx';
import { PluginsGroupAction } from './grid/PluginsGroup.tsx';
import { usePluginSetupBotLaunch } from './pane-chrome/usePluginSetupBotLaunch.ts';
import { BotSkillsList, useBotSkills } from './browse/BotSkillsList.tsx';
import { InstalledItems } from './browse/InstalledItems.tsx';
import { EmptyPage } from './EmptyPage.tsx';
import { useMarketplace } from './marketplaceContext.ts';
import { text } from './messages.ts';
import { type GridRow, pluginGridRows } from './model/gridRows.ts';

const wantsSomething = (row: GridRow): boolean =>
  (row.kind === 'plugin' ? row.connectors : [row.server]).some(
    ({ status, needsPluginSetup }) => needsPluginSetup || status === 'needsAuth' || status === 'error',
  );

/** Opens a Bot that goes through the setup with the user. */
function SetupHelp() {
  const say = useTranslate();
  const navigation = useNavigation();
  const { actions } = useMarketplace();
  const isMounted = useIsMounted();
  const { isLaunching, fix } = usePluginSetupBotLaunch({
    // If the user has gone on meanwhile, they stay where they are.
    onOpened: () => isMounted() && navigation.pop('overlay'),
    onFailure: actions.tellFailure,
  });
  return <PluginsGroupAction label={say(isLaunching ? text.openingHelp : text.setupHelp)} onAction={fix} />;
}

/** All that the user has. */
export function ManagePane() {
  const say = useTranslate();
  const { data, agentId } = useMarketplace();
  // A chat's own window can't turn to another chat.
  const hasHelp = useClient().desktop.popoutAgentId === null;
  const { servers, catalog, effectivePlugins, connectedNatives } = data;
  const rows = useMemo(
    () => pluginGridRows(servers, catalog, effectivePlugins, connectedNatives),
    [servers, catalog, effectivePlugins, connectedNatives],
  );
  const skills = useBotSkills(agentId);
  const isEmpty = rows.length === 0 && !data.isInstallStatePending && !data.hasInstalledFailed;
  return (
    <>
      <h1 tabIndex={-1}>{say(text.installed)}</h1>
      {isEmpty ? (
        <EmptyPage title={say(text.nothingInstalled)} hint={say(text.nothingInstalledHint)} />
      ) : (
        <InstalledItems
          title={say(text.pluginsAndConnectors)}
          rows={rows}
          action={hasHelp && rows.some(wantsSomething) && <SetupHelp />}
        />
      )}
      <BotSkillsList skills={skills} />
    </>
  );
}
