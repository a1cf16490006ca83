import { useEffect, useState } from 'react';
import { useKeyedStoreRead } from '../../client/reads/useStoreRead.ts';
import { useClient } from '../../client/useClient.tsx';
import { InfoPaneEmptyView } from '../../platform/app-kit/info-pane/emptyStates.tsx';
import { SidePanel } from '../../platform/app-kit/info-pane/SidePanel.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { text } from './messages.ts';
import { TaskListWindow } from './TaskListWindow.tsx';

const asyncTasksRead = { name: 'async-tasks', copy: text.readFailed };

export interface BackgroundTasksPanelProps {
  agentId: string;
  agentName: string | null;
  onClose(): void;
}

/** What a Bot has left running, and what has lately ended. */
export function BackgroundTasksPanel({ agentId, agentName, onClose }: BackgroundTasksPanelProps) {
  const say = useTranslate();
  const { asyncTasks } = useClient();
  const [scrollEl, setScrollEl] = useState<HTMLElement | null>(null);
  useEffect(() => {
    // What an earlier panel read wasn't kept up since.
    asyncTasks.refresh(agentId);
    return asyncTasks.watch(agentId);
  }, [asyncTasks, agentId]);
  const read = useKeyedStoreRead(asyncTasksRead, agentId, asyncTasks);
  const title = say(text.title, { name: agentName ?? agentId });
  const none = <InfoPaneEmptyView text={say(text.empty)} />;
  return (
    <SidePanel title={title} closeLabel={say(text.close)} onClose={onClose}>
      <div
        ref={setScrollEl}
        role="region"
        tabIndex={0}
        aria-label={title}
        className="tamb-info-pane__scroller"
      >
        {read.panel({
          unavailable: none,
          value: (tasks) => (tasks.length === 0 ? none : <TaskListWindow {...{ scrollEl, tasks }} />),
        })}
      </div>
    </SidePanel>
  );
}
