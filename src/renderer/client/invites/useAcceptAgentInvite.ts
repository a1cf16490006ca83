import { useMemo } from 'react';
import { useClient } from '../useClient.tsx';

export function useAcceptAgentInvite() {
  const { agentInvite, roster, launcher, desktopWindow } = useClient();
  return useMemo(() => {
    const { loadPreview, retryPreview, dismiss } = agentInvite;
    const rowOf = (id: string) => roster.snapshots.get().agentsById.get(id);
    const accept = () =>
      agentInvite.accept({
        roster,
        isListed: (id) => rowOf(id) !== undefined,
        async addToSidebar(id) {
          if (!rowOf(id)?.isHiddenFromSidebar) return;
          launcher.noteTeamBotAdded(id);
          await roster.setAgentHiddenFromSidebar(id, false);
        },
        focusAgent: (id) => desktopWindow.ingestFocusAgent({ id }),
      });
    return { loadPreview, retryPreview, dismiss, accept };
  }, [agentInvite, roster, launcher, desktopWindow]);
}
