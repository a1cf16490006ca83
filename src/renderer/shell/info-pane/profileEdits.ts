import { useMemo } from 'react';
import { noteBotUpdated } from '../../avatars/botReactions.ts';
import { offerLostWords } from '../../client/notices/offerLostWords.ts';
import { useShowToast } from '../../client/notices/Toasts.tsx';
import { isManageRefusal, reasonOf } from '../../client/roster/writeFailures.ts';
import { useClient } from '../../client/useClient.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { text } from './messages.ts';

/** The roster shows an edit at once and takes a failed one back; these say why. */
export function useProfileEditHandlers(agentId: string) {
  const say = useTranslate();
  const showToast = useShowToast();
  const { roster, alert, desktop } = useClient();
  return useMemo(() => {
    // A chat's own window may close before its edit is sent again, so there the words stay in their field.
    const options = desktop.popoutAgentId === null ? ({ whenUnreachable: 'resend' } as const) : {};
    /** Answers whether the edit still stands. */
    const save = async (change: { name: string } | { description: string }): Promise<boolean> => {
      const agent = roster.agentNow(agentId);
      if (!agent) return false;
      try {
        const profile = { name: agent.name, description: agent.description, ...change };
        await roster.updateAgent(agentId, profile, options);
        noteBotUpdated(agentId);
        return true;
      } catch (error) {
        // The field has gone with the right to fill it in.
        if (agent.viewerIsOwner === false && isManageRefusal(error))
          offerLostWords(alert, {
            description: say(text.notPermitted),
            words: Object.values(change).join(''),
          });
        else if (roster.isProfileEditRolledBack(error))
          showToast({ kind: 'error', text: say(text.notSaved), ...reasonOf(error) });
        else return true;
        return false;
      }
    };
    return {
      handleNameChange: (name: string) => save({ name }),
      handleDescriptionChange: (description: string) => save({ description }),
    };
  }, [agentId, roster, alert, desktop, say, showToast]);
}
