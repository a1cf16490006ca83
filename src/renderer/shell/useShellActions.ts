import { useMemo } from 'react';
import { taskSessionId } from '../../foundation/model/bots/sessionIds.ts';
import { seedComposer } from '../chat/composer/intake/fillComposer.ts';
import type { Client } from '../client/client.ts';
import type { ShellActions } from '../client/shellActions.ts';
import { useClient } from '../client/useClient.tsx';
import type { NavigationActions } from '../platform/navigation/createNavigationRuntime.ts';
import { useNavigation } from '../platform/navigation/views/NavigationProvider.tsx';
import { settingsLink } from '../settings/panes.ts';

// LATER(info-pane): `openPane`. Each feature adds the action that leads to it.
// LATER(deep-links): `openDeepLink`. LATER(file-viewers): `openFile`. LATER(skills): `openReference`.
// LATER(cloud-agents): `openCloudAgent`. LATER(computer): `openComputer`. LATER(commerce): `openShoppingStage`.
// LATER(marketplace): `openCustomize`.
const shellActionsOf = (client: Client, navigation: NavigationActions): ShellActions => ({
  // LATER(tasks): the viewer's own parent session, and scrolling to `focusEntryId`.
  openThread: ({ agentId, taskId }) =>
    client.selection.select(agentId, { sessionId: taskSessionId({ taskId, parentSessionId: '' }) }),
  seedPrompt: (agentId, prompt) => seedComposer(client, agentId, prompt),
  openSettings: (place) => void navigation.open(settingsLink(place, client.clock.now())),
  // A chat's own window never turns to another.
  ...(client.desktop.popoutAgentId === null && { openEntity: (id) => client.selection.select(id) }),
});

export function useShellActions(): ShellActions {
  const client = useClient();
  const navigation = useNavigation();
  return useMemo(() => shellActionsOf(client, navigation), [client, navigation]);
}
