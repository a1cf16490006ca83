import { spawn, type ChildProcess } from 'node:child_process';
import { once } from 'node:events';
import { setImmediate as nextTurn } from 'node:timers/promises';
import { create } from '@bufbuild/protobuf';
import { expect, test } from 'vitest';
import {
  ExecClientMessageSchema,
  type HookAdditionalContext,
} from '../../proto/duzaziru/v1/exec_protocol_pb.js';
import { armedSpawn } from './armedSpawn.ts';
import { createRequestContext } from './context.ts';
import { ExecutorResource } from './executorResource.ts';
import { BoundedOperationQueue } from './operationQueue.ts';
import { parseProcessListing } from './processTree.ts';
import { spawnPromise } from './runHelperProgram.ts';
import { WritableIterable } from './writableIterable.ts';

test('the queue runs four at a time, and a failure frees its place', async () => {
  const queue = new BoundedOperationQueue();
  const started: PromiseWithResolvers<void>[] = [];
  const list = queue.enqueueList(
    [1, 2, 3, 4, 5],
    () => started[started.push(Promise.withResolvers()) - 1]!.promise,
  );
  await nextTurn();
  expect(started).toHaveLength(4);
  started[1]!.reject(new Error('no'));
  await expect(list).rejects.toThrow('no');
  await nextTurn();
  expect(started).toHaveLength(5);
  for (const operation of started) operation.resolve();
  await queue.close();
  await expect(queue.enqueue(() => 1)).rejects.toThrow('closed');
});

test('a write settles when the reader asks for more, and closing drops what is queued', async () => {
  const iterable = new WritableIterable<number>();
  const reader = iterable[Symbol.asyncIterator]();
  const first = reader.next();
  const write = iterable.write(1);
  expect(await first).toEqual({ done: false, value: 1 });
  expect(await Promise.race([write, nextTurn('waiting')])).toBe('waiting');
  const [second, third] = [iterable.write(2), iterable.write(3)];
  await Promise.all([reader.next(), write]);
  iterable.close();
  await Promise.all([second, expect(third).rejects.toThrow('WritableIterable is closed')]);
  expect((await reader.next()).done).toBe(true);
});

test('a failed process rejects with what it printed', async () => {
  await expect(
    spawnPromise('sh', ['-c', 'printf abc; printf no >&2; exit 2'], { split: true }),
  ).rejects.toMatchObject({
    name: 'SpawnError',
    message: expect.stringMatching(/^abc\n/),
    code: 2,
    stderr: 'no',
  });
});

test.each([
  [{ kind: 'unarmed' } as const, true, '/usr\n'],
  [
    { kind: 'armed', executable: 'env', argumentPrefix: ['A=armed'], workloadCgroupDir: '' } as const,
    false,
    '/usr\narmed',
  ],
])('a spawned process starts in its folder (%j)', async (arming, isHoppingEnabled, printed) => {
  const wrap = armedSpawn(arming, () => {}, { isHoppingEnabled });
  const child = wrap<ChildProcess>(spawn, 'sh', ['-c', 'printf "%s\\n%s" "$PWD" "$A"'], { cwd: '/usr' });
  expect(String(await once(child.stdout!, 'data'))).toBe(printed);
});

test('a resource answers with the first result, and collects the hook contexts of all messages', async () => {
  const resourceOver = (ids: number[]) =>
    new ExecutorResource(
      {
        async *createExecInstance() {
          for (const id of ids)
            yield create(ExecClientMessageSchema, {
              id,
              hookAdditionalContexts: [{ hookEventName: 'stop' }],
            });
        },
      },
      () => ({ case: undefined }),
      ({ id }) => id || undefined,
    );
  const context = createRequestContext('test');
  const hookContextCollector: HookAdditionalContext[] = [];
  expect(await resourceOver([0, 2, 3]).execute(context, {}, { hookContextCollector })).toBe(2);
  await expect.poll(() => hookContextCollector.length).toBe(3);
  await expect(resourceOver([]).execute(context, {})).rejects.toThrow('No exec result');
  await expect(resourceOver([0]).execute(context, {})).rejects.toThrow('No result value');
});

test('a listing of macOS shows the marked processes and no zombies', () => {
  expect(
    parseProcessListing('  12     1    12 Ss   sleep 9 ID=a\n  13    12    12 Z    (sh)\n', 'ID=a'),
  ).toEqual([{ pid: 12, parent: 1, leader: 12, isMarked: true }]);
});
