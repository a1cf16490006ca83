import { createKeyedTaskQueue } from '../../../foundation/tasks/taskQueue.ts';
import type { KeyedResource } from './keyedResource.ts';

/** Runs the writes of one key in turn, and reads the value again after each, failed or not. */
export function createKeyedWrites({ reread }: Pick<KeyedResource<unknown>, 'reread'>) {
  const queue = createKeyedTaskQueue();
  return <Result>(key: string, write: () => Promise<Result>): Promise<Result> =>
    queue.run(key, () => write().finally(() => reread(key)));
}
