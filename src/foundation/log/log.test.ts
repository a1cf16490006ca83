import { expect, test, vi } from 'vitest';
import { createBufferedReporter } from './bufferedReporter.ts';
import { createConsoleLogSink, type LogRecord } from './consoleLogSink.ts';

const shared = { id: 7 };
const fault = Object.assign(new RangeError('no line in /home/ann/a.ts'), {
  path: '/home/ann/a.ts',
  cause: shared,
  stack: 'RangeError: no line in /home/ann/a.ts\n    at jump (/home/ann/a.ts:1:2)\n\n',
});

test.each<[Omit<LogRecord, 'timestamp'>, 'log' | 'warn' | 'error', string]>([
  [{ level: 'warn', message: 'started' }, 'warn', 'WARN  started'],
  [
    { level: 'info', message: 'opened', context: { getPath: () => ['host', 'window'] } },
    'log',
    'INFO  opened ctx=host/window',
  ],
  [
    { level: 'error', message: 'lost', context: { run: '\u001b[2J' }, metadata: { shared }, error: fault },
    'error',
    'ERROR lost context={run: "\\u001b[2J"} meta={shared: {id: 7}} error=RangeError: no line in a.ts (cause: [repeated])\n  at jump (a.ts:1:2)',
  ],
])('writes %o to the console', (record, stream, text) => {
  const target = { log: vi.fn(), warn: vi.fn(), error: vi.fn() };
  const sink = createConsoleLogSink({ includeTimestamp: false, indent: '  ', console: target });
  sink.log(null, { timestamp: 0, ...record });
  expect(target[stream].mock.calls).toEqual([[text]]);
  expect(() => sink.log(null, { timestamp: 0, level: 'fatal' as 'error', message: '' })).toThrow(
    'Unhandled log level: fatal',
  );
});

test.each([
  ['drop-oldest', ['b', 'c', 1, 'later']],
  ['drop-newest', ['a', 'b', 1, 'later']],
] as const)('a full reporter (%s) replays what it held, then passes reports on', (overflow, want) => {
  const failures: unknown[] = [];
  const onReplayFailure = (failure: unknown) => failures.push(failure);
  const reporter = createBufferedReporter<[string]>({ capacity: 2, overflow, onReplayFailure });
  for (const report of ['a', 'b', 'c']) reporter.report(report);
  const seen: (string | number)[] = [];
  reporter.install(
    (report) => {
      seen.push(report);
      if (report === 'b') throw fault;
    },
    (count) => seen.push(count),
  );
  reporter.report('later');
  expect(seen).toEqual(want);
  expect(failures).toEqual([fault]);
  expect(() => reporter.report('b')).toThrow(fault);
});
