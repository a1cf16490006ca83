import { expect, test, vi } from 'vitest';
import { wrapStreamIteration } from './streamIteration.ts';

const streamOf = (...parts: string[]) =>
  new ReadableStream<string>({
    start(controller) {
      for (const part of parts) controller.enqueue(part);
      controller.close();
    },
  });

test('only one wrapper at a time sees the iterators, and uninstalling it leaves no trace', async () => {
  const before = Object.getOwnPropertyDescriptors(ReadableStream.prototype);
  const wrap = vi.fn((iterator: ReadableStreamAsyncIterator<unknown>) => iterator);
  const second = vi.fn((iterator: ReadableStreamAsyncIterator<unknown>) => iterator);

  const uninstall = wrapStreamIteration(wrap);
  wrapStreamIteration(second)();
  const stream = streamOf('a', 'b');
  const read: unknown[] = [];
  for await (const part of stream.values({ preventCancel: true })) read.push(part);
  for await (const part of streamOf('c')) read.push(part);
  uninstall();

  expect(read).toEqual(['a', 'b', 'c']);
  expect(wrap).toHaveBeenCalledTimes(2);
  expect(second).not.toHaveBeenCalled();
  expect(Object.getOwnPropertyDescriptors(ReadableStream.prototype)).toEqual(before);
});
