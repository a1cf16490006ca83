import { useMemo } from 'react';
import { useShowToast } from '../../client/notices/Toasts.tsx';
import { useClient } from '../../client/useClient.tsx';
import { captureError } from '../../platform/errorReports.ts';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { text } from './messages.ts';

/**
 * Puts a team Bot into the user's sidebar, or takes it out. The change shows at once, and a toast says if it failed.
 */
export function useSidebarMembership(agentId: string) {
  const say = useTranslate();
  const showToast = useShowToast();
  const { roster, launcher } = useClient();
  return useMemo(() => {
    const setHidden = (isHidden: boolean) =>
      void roster.setAgentHiddenFromSidebar(agentId, isHidden).catch((error: unknown) => {
        captureError(error, { area: 'team-bot-membership', level: 'warning' });
        showToast({ kind: 'error', text: say(text.notSaved) });
      });
    return {
      add() {
        launcher.noteTeamBotAdded(agentId);
        setHidden(false);
      },
      remove: () => setHidden(true),
    };
  }, [agentId, launcher, roster, say, showToast]);
}
