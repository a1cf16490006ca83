import { useMemo } from 'react';
import type { InviteArrival } from './agentInvite.ts';
import { useClient } from '../useClient.tsx';

export function useAcceptAgentInvite() {
  const { agentInvite, roster, launcher, desktopWindow } = useClient();
  return useMemo(() => {
    const rowOf = (id: string) => roster.snapshots.get().agentsById.get(id);
    const arrival: InviteArrival = {
      roster,
      isListed: (id) => rowOf(id) !== undefined,
      async addToSidebar(id) {
        if (!rowOf(id)?.isHiddenFromSidebar) return;
        launcher.noteTeamBotAdded(id);
        await roster.setAgentHiddenFromSidebar(id, false);
      },
      focusAgent: (id) => desktopWindow.ingestFocusAgent({ id }),
    };
    return {
      loadPreview: () => agentInvite.loadPreview(arrival),
      accept: () => agentInvite.accept(arrival),
      dismiss: agentInvite.dismiss,
    };
  }, [agentInvite, roster, launcher, desktopWindow]);
}
