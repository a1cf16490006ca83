import { useMemo } from 'react';
import { seedComposer } from '../chat/composer/intake/fillComposer.ts';
import type { Client } from '../client/client.ts';
import type { ShellActions } from '../client/shellActions.ts';
import { useClient } from '../client/useClient.tsx';
import { openBoxComputerOverlay } from '../computer/openComputer.ts';
import computerOverlay from '../computer/views/overlay/entrypoint.ts';
import { useTexts } from '../platform/messages/useTranslate.ts';
import type { NavigationActions } from '../platform/navigation/createNavigationRuntime.ts';
import { useNavigation } from '../platform/navigation/views/NavigationProvider.tsx';
import { settingsLink } from '../settings/panes.ts';
import { followDeepLink } from './deep-links/useDeepLinks.ts';

// Each feature adds the action that leads to it.
// LATER(file-viewers): `openFile`. LATER(skills): `openReference`.
// LATER(cloud-agents): `openCloudAgent`. LATER(commerce): `openShoppingStage`.
// LATER(marketplace): `openCustomize`.
const shellActionsOf = (client: Client, navigation: NavigationActions): ShellActions => ({
  openThread({ agentId, taskId, focusEntryId }) {
    client.launcher.close();
    client.agentTasks.openThread({ agentId, taskId });
    if (focusEntryId) client.desktopWindow.ingestFocusAgent({ id: agentId, entryId: focusEntryId });
  },
  seedPrompt: (agentId, prompt) => seedComposer(client, agentId, prompt),
  openPane(request) {
    const { selection, launcher, uiState, desktop } = client;
    if (selection.readCurrentAgentId() !== request.agentId) {
      if (desktop.popoutAgentId !== null) return;
      selection.select(request.agentId);
    }
    launcher.close();
    const { agentId, automationId, overviewTab } = request;
    const tab = automationId ? 'routines' : overviewTab;
    if (automationId) client.automations.opened.set({ agentId, automationId });
    if (tab) uiState.setInfoPaneTab(agentId, tab);
    uiState.infoPaneRequest.set({ ...request });
    uiState.revealInfoPane();
  },
  openSettings: (place) => void navigation.open(settingsLink(place, client.clock.now())),
  openComputer(subagentId, options) {
    const route = {
      isCurrent: () => document.querySelector('.tamb-computer-overlay') !== null,
      open: () => void navigation.open(computerOverlay.link(subagentId ? { subagentId } : {})),
    };
    openBoxComputerOverlay(client, route, subagentId, options);
  },
  // A chat's own window never turns to another.
  ...(client.desktop.popoutAgentId === null && { openEntity: (id) => client.selection.select(id) }),
});

export function useShellActions(): ShellActions {
  const client = useClient();
  const navigation = useNavigation();
  const texts = useTexts();
  return useMemo(() => {
    const shell = shellActionsOf(client, navigation);
    if (client.desktop.popoutAgentId !== null) return shell;
    const context = { client, texts, shell, dismissStage: () => navigation.pop('overlay') };
    return { ...shell, openDeepLink: (link) => followDeepLink(link, context) };
  }, [client, navigation, texts]);
}
