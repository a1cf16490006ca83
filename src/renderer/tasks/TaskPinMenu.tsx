import { KitMenu } from '../platform/app-kit/floating/KitMenu.tsx';
import { useTranslate } from '../platform/messages/useTranslate.ts';
import { Icon } from '../platform/ui-kit/icon/Icon.tsx';
import { text } from './messages.ts';
import { useAgentTaskActions } from './useThreadRow.ts';
import type { ListedTask } from './useThreads.ts';

/** The items of a thread's menu. */
export function TaskPinMenu({ agentId, task }: { agentId: string; task: ListedTask }) {
  const say = useTranslate();
  const { setPinned, markDone } = useAgentTaskActions({ agentId, taskId: task.id });
  const isPinned = task.pinnedAtMs !== undefined;
  return (
    <>
      <KitMenu.Item
        leading={<Icon name={isPinned ? 'pin-slash' : 'pin'} />}
        onSelect={() => setPinned(!isPinned)}
      >
        {say(isPinned ? text.unpin : text.pin)}
      </KitMenu.Item>
      {task.status !== 'done' && (
        <KitMenu.Item leading={<Icon name="check" />} onSelect={markDone}>
          {say(text.markFinished)}
        </KitMenu.Item>
      )}
    </>
  );
}
