import { useShowToast } from '../client/notices/Toasts.tsx';
import { useClient } from '../client/useClient.tsx';
import { KitMenu } from '../platform/app-kit/floating/KitMenu.tsx';
import { useTranslate } from '../platform/messages/useTranslate.ts';
import { Icon } from '../platform/ui-kit/icon/Icon.tsx';
import { text } from './messages.ts';
import type { ListedTask } from './useThreads.ts';

/** The items of a thread's menu. */
export function TaskPinMenu({ agentId, task }: { agentId: string; task: ListedTask }) {
  const say = useTranslate();
  const showToast = useShowToast();
  const { agentTasks } = useClient();
  const thread = { agentId, taskId: task.id };
  const isPinned = task.pinnedAtMs !== undefined;
  const tellFailure = () => showToast({ kind: 'error', text: say(text.notSaved) });
  return (
    <>
      <KitMenu.Item
        leading={<Icon name={isPinned ? 'pin-slash' : 'pin'} />}
        onSelect={() => void agentTasks.setPinned({ ...thread, isPinned: !isPinned }).catch(tellFailure)}
      >
        {say(isPinned ? text.unpin : text.pin)}
      </KitMenu.Item>
      {task.status !== 'done' && (
        <KitMenu.Item
          leading={<Icon name="check" />}
          onSelect={() => void agentTasks.markDone(thread).catch(tellFailure)}
        >
          {say(text.markFinished)}
        </KitMenu.Item>
      )}
    </>
  );
}
