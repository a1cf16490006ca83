import type { TranscriptEntry } from '../../../../card-formats/transcriptEntry.ts';
import type { Clock } from '../../../../foundation/clock.ts';
import type { Reports } from '../../telemetry/reports.ts';
import { createOpenMeasures, factsOf, type MeasuredSend, msSinceEnter } from './openMeasures.ts';

interface Stream extends MeasuredSend {
  firstChunkMs?: number;
  lastChunkMs: number;
  chunkCount: number;
  maxGapMs: number;
  stalledMs: number;
  stallCount: number;
}

type StreamOutcome = Parameters<Reports['reportRenderStream']>[0]['outcome'];

const STALL_MS = 2_000;

function chunkTypeOf(entry: TranscriptEntry) {
  if (entry.kind === 'tool-call') return 'tool';
  if (entry.kind !== 'send-message') return undefined;
  return entry.message.type === 'text' ? 'text' : 'card';
}

/** How soon the answer to a send begins to show, and how evenly it grows. */
export function createRenderStreamMeasure({ reports, clock }: { reports: Reports; clock: Clock }) {
  const reportFirstChunk = (
    stream: Stream,
    ending: Pick<Parameters<Reports['reportRenderTtfr']>[0], 'outcome' | 'chunkType'>,
  ) => {
    const { enterEpochMs, traceparent } = stream;
    reports.reportRenderTtfr({
      ...factsOf(stream),
      ...ending,
      enterEpochMs,
      traceparent,
      ttfrMs: msSinceEnter(clock, stream),
    });
  };
  const end = (stream: Stream | undefined, outcome: StreamOutcome) => {
    if (!stream) return;
    const { firstChunkMs, lastChunkMs, chunkCount, maxGapMs, stalledMs, stallCount } = stream;
    if (firstChunkMs === undefined)
      return reportFirstChunk(stream, { outcome: outcome === 'completed' ? 'cancelled' : outcome });
    const streamMs = lastChunkMs - firstChunkMs;
    reports.reportRenderStream({
      ...factsOf(stream),
      outcome,
      chunkCount,
      maxGapMs,
      stalledMs,
      stallCount,
      streamMs,
    });
  };
  const open = createOpenMeasures<Stream>({
    name: 'render-stream-measure',
    timeoutMs: 10 * 60_000,
    clock,
    onTimeout: (stream) => end(stream, 'timeout'),
  });

  return {
    begin: (send: MeasuredSend) =>
      open.begin({ ...send, lastChunkMs: 0, chunkCount: 0, maxGapMs: 0, stalledMs: 0, stallCount: 0 }),
    cancel: (nonce: string) => end(open.take(nonce), 'cancelled'),
    /** Its turn is over. */
    complete: (nonce: string, { hasFailed }: { hasFailed: boolean }) =>
      end(open.take(nonce), hasFailed ? 'failed' : 'completed'),
    noteEntry(agentId: string, entry: TranscriptEntry) {
      const stream = open.oldestOf(agentId);
      const chunkType = chunkTypeOf(entry);
      if (!stream || !chunkType) return;
      const nowMs = clock.monotonicNow();
      const gapMs = stream.firstChunkMs === undefined ? 0 : nowMs - stream.lastChunkMs;
      if (stream.firstChunkMs === undefined) reportFirstChunk(stream, { outcome: 'rendered', chunkType });
      stream.firstChunkMs ??= nowMs;
      stream.lastChunkMs = nowMs;
      stream.chunkCount++;
      stream.maxGapMs = Math.max(stream.maxGapMs, gapMs);
      if (gapMs < STALL_MS) return;
      stream.stalledMs += gapMs;
      stream.stallCount++;
    },
    reset: open.reset,
  };
}
