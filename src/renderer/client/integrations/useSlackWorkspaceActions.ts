import { useState } from 'react';
import { createTaskQueue } from '../../../foundation/tasks/taskQueue.ts';
import { useAction } from '../actions/useAction.ts';
import { useClient } from '../useClient.tsx';

type Operation = 'unlinkSlackWorkspace' | 'reconnectSlackWorkspace';

/** Runs the actions one at a time, in their order. A failure doesn't stop those behind it. */
export function useSlackWorkspaceActions() {
  const { listenerIntegrations } = useClient();
  const { run, isPending, failure } = useAction((operation: Operation, slackTeamId: string) =>
    listenerIntegrations[operation](slackTeamId),
  );
  const [queue] = useState(createTaskQueue);
  const [queued, setQueued] = useState(0);
  const enqueue = (operation: Operation) => (slackTeamId: string) => {
    setQueued((count) => count + 1);
    return queue.run(() => run(operation, slackTeamId)).finally(() => setQueued((count) => count - 1));
  };
  return {
    unlink: enqueue('unlinkSlackWorkspace'),
    reconnect: enqueue('reconnectSlackWorkspace'),
    isPending: isPending || queued > 0,
    failure,
  };
}
