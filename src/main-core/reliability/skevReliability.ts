import { randomUUID } from 'node:crypto';
import { join } from 'node:path';
import { type Clock, delayWith } from '../../foundation/clock.ts';
import { reportDesktopEdgeFailureClass } from '../../foundation/errors/edgeFailures.ts';
import { createPollingPolicy } from '../../foundation/timing/polling.ts';
import { type DiskFailure, openReliabilityOutbox } from './outbox.ts';
import { reportPreviousSessions } from './previousSessions.ts';
import type { TakeSignal } from './reliabilityReports.ts';
import { type ReliabilityRow, reliabilityRowOf, type SkevIdentity } from './rows.ts';
import { type RowSubmitter, submitReliabilityRows } from './rowSubmitter.ts';
import { beginMarker, createMarkerDisk, type SessionMarker } from './sessionMarkers.ts';
import { levelOf, type SignalKind, type SkevReliabilitySignal } from './signals.ts';

/** Sends rows to the service, without an account. */
export interface RowSink {
  /** Older rows aren't taken. */
  maxRowAgeMs: number;
  submitRows(rows: readonly ReliabilityRow[], signal: AbortSignal): Promise<void>;
}

export interface ReliabilityOptions {
  folder: string;
  identity: SkevIdentity;
  startedAtMs: number;
  readGpuCompositing(): string;
  onFailure: DiskFailure;
  clock: Clock;
}

export interface SkevReliability {
  take: TakeSignal;
  /**
   * Called when the start is complete. Rows wait until then, since the start has no time for them and doesn't know the
   * graphics yet.
   */
  sendTo(sink: RowSink): void;
  stats(): { failedRowBatches: number };
  /** The app is quitting. What still waits goes out with the next run. */
  finish(): Promise<void>;
  /** The run has ended as it should. Called at the very end, when nothing can be waited for. */
  end(): void;
}

const HEARTBEAT_MS = 30_000;
const LAST_BATCH_MS = 1500;
/** Failures of each kind, in one run. What repeats says nothing new. */
const MOST_OF_A_KIND = 100;

/** Keeps the record of how this run of the app goes, and tells how earlier ones have ended. */
export function createSkevReliability(options: ReliabilityOptions): SkevReliability {
  const { folder, identity, startedAtMs, readGpuCompositing, onFailure, clock } = options;
  const sessionId = randomUUID();
  const disk = createMarkerDisk(folder, onFailure);
  const outbox = openReliabilityOutbox(join(folder, 'outbox.jsonl'), { onFailure, nowMs: clock.now() });
  const counts = new Map<SignalKind, number>();
  const stop = new AbortController();
  let failedRowBatches = 0;
  let droppedRows = 0;
  let submitter: RowSubmitter | undefined;
  const started = Promise.withResolvers<void>();

  const write = async (
    event: SkevReliabilitySignal,
    atMs: number,
    of: { sessionId: string; identity: SkevIdentity } = { sessionId, identity },
  ) => {
    if (levelOf(event) !== 'info') {
      const count = (counts.get(event.kind) ?? 0) + 1;
      counts.set(event.kind, count);
      if (count > MOST_OF_A_KIND) {
        droppedRows++;
        return;
      }
    }
    await started.promise;
    const context = { ...of, gpuCompositing: readGpuCompositing(), rowId: randomUUID() };
    const row = reliabilityRowOf(event, context, Math.round(atMs));
    if (!row) return reportDesktopEdgeFailureClass('reliability', 'refused-row', event.kind);
    await outbox.append(row);
    submitter?.rowAdded(row.level);
  };

  const marker = beginMarker(disk, sessionId, {
    pid: process.pid,
    identity,
    startedAtMs,
    heartbeatAtMs: clock.now(),
    quitRequestedAtMs: null,
    bootOutcome: 'pending',
    windowCrashSeen: false,
    mainFaultSeen: false,
    childDeaths: {},
    droppedRows: 0,
  });
  createPollingPolicy({
    name: 'skev-reliability-heartbeat',
    intervalMs: HEARTBEAT_MS,
    leading: false,
    clock,
  }).start(() => marker.update(() => ({ heartbeatAtMs: clock.now(), droppedRows })), stop.signal);

  void write({ kind: 'session_start' }, startedAtMs);

  return {
    take(event, atMs) {
      void write(event, atMs);
      const change = markerChangeOf(event);
      if (change) void marker.update(change);
    },
    sendTo({ maxRowAgeMs, submitRows }) {
      started.resolve();
      void reportPreviousSessions({
        disk,
        appVersion: identity.appVersion,
        ownSessionId: sessionId,
        tell: (event, of) => void write(event, clock.now(), of),
      }).then(() => {
        if (stop.signal.aborted) return;
        submitter = submitReliabilityRows({
          outbox,
          submit: submitRows,
          maxRowAgeMs,
          onRejected: () => failedRowBatches++,
          clock,
        });
        submitter.start();
      });
    },
    stats: () => ({ failedRowBatches }),
    async finish() {
      started.resolve();
      stop.abort();
      submitter?.dispose();
      await marker.update(() => ({ quitRequestedAtMs: clock.now(), droppedRows }));
      // What is on its way just now would otherwise go out again.
      const settled = Promise.all([submitter?.settled(), outbox.settled()]);
      await Promise.race([settled, delayWith(clock, LAST_BATCH_MS)]);
    },
    end: () => marker.markClean(clock.now()),
  };
}

function markerChangeOf(
  event: SkevReliabilitySignal,
): ((marker: SessionMarker) => Partial<SessionMarker>) | undefined {
  switch (event.kind) {
    case 'boot':
      return () => ({ bootOutcome: event.outcome });
    case 'window_gone':
      return event.reason === 'clean_exit' ? undefined : () => ({ windowCrashSeen: true });
    case 'main_fault':
      return () => ({ mainFaultSeen: true });
    case 'child_gone':
      return ({ childDeaths }) => ({
        childDeaths: { ...childDeaths, [event.child]: (childDeaths[event.child] ?? 0) + 1 },
      });
    default:
      return undefined;
  }
}
