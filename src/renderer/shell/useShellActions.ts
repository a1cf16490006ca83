import { useMemo } from 'react';
import { taskSessionId } from '../../foundation/model/bots/sessionIds.ts';
import { fillComposer } from '../chat/composer/intake/fillComposer.ts';
import type { Client } from '../client/client.ts';
import type { ShellActions } from '../client/shellActions.ts';
import { useClient } from '../client/useClient.tsx';

// LATER(settings): `openSettings`. LATER(info-pane): `openPane`. Each feature adds the action that leads to it.
const shellActionsOf = (client: Client): ShellActions => ({
  // LATER(tasks): the viewer's own parent session, and scrolling to `focusEntryId`.
  openThread: ({ agentId, taskId }) =>
    client.selection.select(agentId, { sessionId: taskSessionId({ taskId, parentSessionId: '' }) }),
  seedPrompt: (agentId, prompt) => fillComposer(client, { agentId, prompt }),
});

export function useShellActions(): ShellActions {
  const client = useClient();
  return useMemo(() => shellActionsOf(client), [client]);
}
