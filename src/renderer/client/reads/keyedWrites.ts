import { createKeyedTaskQueue } from '../../../foundation/tasks/taskQueue.ts';
import type { ClientSession } from '../clientModule.ts';
import type { KeyedResource } from './keyedResource.ts';

/**
 * Runs the writes of one key in turn, and reads the value again after each, failed or not. A write that still
 * waits when the account changes is never sent.
 */
export function createKeyedWrites(
  { reread }: Pick<KeyedResource<unknown>, 'reread'>,
  session: Pick<ClientSession, 'accountScope'>,
) {
  const queue = createKeyedTaskQueue();
  return <Result>(key: string, write: () => Promise<Result>): Promise<Result> => {
    const scope = session.accountScope();
    return queue.run(key, async () => {
      scope.throwIfAborted();
      try {
        return await write();
      } finally {
        if (!scope.aborted) await reread(key);
      }
    });
  };
}
