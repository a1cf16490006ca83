import { expect, test } from 'vitest';
import { joinThreads } from './joinThreads.ts';
import { type Entry, newTranscriptRecord } from './transcript.ts';

test('threads that an older state keeps apart are joined in order, and stay read as far as they were', () => {
  const saved = (sessionId: string, times: readonly number[]) => ({
    ...newTranscriptRecord('bot', sessionId),
    lastSeq: times.length,
    version: times.length + 1,
    rows: times.map((timestampMs, at) => {
      const entry: Entry = { id: `${sessionId}@${timestampMs}`, seq: at + 1, kind: 'message', timestampMs };
      return { entry, version: at + 2 };
    }),
  });
  const records = [saved('', [1, 4]), saved('task:a', [2, 5]), saved('task:b', [3])];
  const marks = [
    { id: 'a', readSeq: 1 },
    { id: 'b', readSeq: 0 },
  ];
  const calls = [{ sessionId: 'task:a' }];
  const shelves: Record<string, object> = { 'threads of bot': marks, 'voice calls': calls };
  joinThreads(
    records,
    <T extends object>(name: string, initial: () => T) => (shelves[name] ??= initial()) as T,
  );

  expect(records).toHaveLength(1);
  expect(records[0]?.rows.map(({ entry }) => [entry.seq, entry.timestampMs, entry.taskId])).toEqual([
    [1, 1, undefined],
    [2, 2, 'a'],
    [3, 3, 'b'],
    [4, 4, undefined],
    [5, 5, 'a'],
  ]);
  expect(marks.map(({ readSeq }) => readSeq)).toEqual([2, 0]);
  expect(calls).toEqual([{ sessionId: '' }]);
});
