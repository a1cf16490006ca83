import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { appendFile } from 'node:fs/promises';
import { dirname } from 'node:path';
import { componentNames, type RenderTrace } from '../../../../contracts/host/renderTrace.ts';
import { attemptSync } from '../../../../foundation/attemptSync.ts';
import { reportDesktopEdgeFailure } from '../../../../foundation/errors/edgeFailures.ts';
import { lazy } from '../../../../foundation/lazy.ts';
import { createTaskQueue } from '../../../../foundation/tasks/taskQueue.ts';
import { withoutAbsent } from '../../../../foundation/withoutAbsent.ts';
import type { TraceSink } from './traceSubmitter.ts';

/** A run that is traced for days must not fill the disk. */
const MOST_BYTES = 16 * 1024 * 1024;

export interface TraceFileStats {
  traces: number;
  bytes: number;
  failures: number;
}

/**
 * The traces of this run, in the form that a browser's performance panel opens. The closing bracket of the list is
 * missing on purpose: its readers don't need it, and so the file can grow.
 */
export function openTraceFile(
  path: string,
  { namesPath }: { namesPath: string },
): { sink: Required<TraceSink>; stats(): TraceFileStats } {
  const writes = createTaskQueue();
  const stats: TraceFileStats = { traces: 0, bytes: 0, failures: 0 };
  const names = lazy(() => readNames(namesPath));
  mkdirSync(dirname(path), { recursive: true });
  writeFileSync(path, '[\n', { mode: 0o600 });

  const accept = (trace: RenderTrace) => {
    if (stats.bytes >= MOST_BYTES) return;
    const text = eventsOf(trace, names())
      .map((event) => `${JSON.stringify(event)},\n`)
      .join('');
    stats.traces++;
    stats.bytes += text.length;
    void writes.run(() =>
      appendFile(path, text).catch((error: unknown) => {
        stats.failures++;
        reportDesktopEdgeFailure('render-traces', 'trace-file', error);
      }),
    );
  };
  return { sink: { accept, acceptBoot: accept }, stats: () => ({ ...stats }) };
}

function readNames(path: string): readonly string[] {
  const read = attemptSync(() => componentNames.check(JSON.parse(readFileSync(path, 'utf8')), []));
  return read.ok && read.value.ok ? read.value.value : [];
}

/** In microseconds, as the panel counts. */
const event = (name: string, cat: string, startMs: number, durationMs: number, args: object) => ({
  name,
  cat,
  ph: 'X',
  pid: 1,
  tid: 1,
  ts: Math.round(startMs * 1000),
  dur: Math.round(durationMs * 1000),
  args: withoutAbsent(args),
});

function eventsOf(trace: RenderTrace, names: readonly string[]) {
  const { id, root, endMs, closedBy, spans, measures, folded, dropped } = trace;
  const { lastCommitMs, commitCount, renderSelfMs, sampleRate } = trace;
  return [
    event(root.kind, 'root', root.startMs, endMs - root.startMs, {
      traceId: id,
      closedBy,
      spans: spans.length,
      measures: measures.length,
      folded,
      dropped,
      lastCommitMs,
      commitCount,
      renderSelfMs,
      sampleRate,
    }),
    ...spans.map(({ detail, startMs, durationMs, selfMs }) => {
      const { kind, ...facts } = detail;
      const name =
        'component' in detail ? (names[detail.component] ?? `component ${detail.component}`) : kind;
      return event(name, kind, startMs, durationMs, { selfMs, ...facts });
    }),
    ...measures.map(({ detail: { kind, ...facts }, startMs, durationMs }) =>
      event(kind, 'measure', startMs, durationMs, facts),
    ),
  ];
}
