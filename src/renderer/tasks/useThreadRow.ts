import { use } from 'react';
import { taskOfSession } from '../../foundation/model/bots/sessionIds.ts';
import type { ThreadRef } from '../client/activity/threadMarks.ts';
import { useShowToast } from '../client/notices/Toasts.tsx';
import { ShellActionsContext } from '../client/shellActions.ts';
import { useClient } from '../client/useClient.tsx';
import { useTranslate } from '../platform/messages/useTranslate.ts';
import { useStoreSelector } from '../platform/stores/useStoreSelector.ts';
import { text } from './messages.ts';

export const useIsThreadOpen = ({ agentId, taskId }: ThreadRef): boolean =>
  useStoreSelector(
    useClient().selection.snapshots,
    ({ currentAgentId, currentSessionId }) =>
      currentAgentId === agentId && taskOfSession(currentSessionId) === taskId,
  );

/** What a thread's row can do. The store takes back a change that fails, and this tells the user. */
export function useAgentTaskActions(thread: ThreadRef) {
  const say = useTranslate();
  const showToast = useShowToast();
  const shell = use(ShellActionsContext);
  const { agentTasks } = useClient();
  const tellFailure = () => showToast({ kind: 'error', text: say(text.notSaved) });
  return {
    open: () => shell?.openThread(thread),
    setPinned: (isPinned: boolean) => void agentTasks.setPinned({ ...thread, isPinned }).catch(tellFailure),
    markDone: () => void agentTasks.markDone(thread).catch(tellFailure),
    archive: () => void agentTasks.archive(thread).catch(tellFailure),
  };
}
