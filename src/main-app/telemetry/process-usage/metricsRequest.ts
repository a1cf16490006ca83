import { createHash } from 'node:crypto';
import type { MessageInitShape } from '@bufbuild/protobuf';
import type { ReportTambProcessMetricsRequestSchema } from '../../../proto/duzaziru/v1/ai_pb.js';
import type { ProcessClass } from './processClasses.ts';
import type { ProcessRow } from './processList.ts';

/** How a process fared over some moments. */
export interface SampledProcess {
  pid: number;
  ppid: number;
  /** What it is there for, never what program a user runs. */
  name: ProcessClass;
  cpuTimeMsSample: number;
  sampleAvgMemMb: number;
  samplePeakMemMb: number;
  sessionPeakMemMb: number;
  /** The memory of all processes together, and this one's share of the processor, when they took the most memory. */
  memoryDuringPeakMb: number;
  cpuDuringPeakPct: number;
}

export interface ReaderSample {
  sample_start: number;
  sample_end: number;
  num_subsamples: number;
  sample_seqno: number;
  session_id: string;
  rows: readonly SampledProcess[];
}

export interface ClientFacts {
  os: string;
  osVersion: string;
  arch: string;
  clientVersion: string;
  clientId: string;
}

export const processMetricsRequestOf = (
  sample: ReaderSample,
  facts: ClientFacts,
): MessageInitShape<typeof ReportTambProcessMetricsRequestSchema> => ({
  sampleStart: BigInt(Math.trunc(sample.sample_start)),
  sampleEnd: BigInt(Math.trunc(sample.sample_end)),
  numSubsamples: sample.num_subsamples,
  sampleSeqno: BigInt(sample.sample_seqno),
  sessionId: sample.session_id,
  rows: sample.rows.map((row) => ({
    pid: row.pid,
    ppid: row.ppid,
    processName: row.name,
    processNameHash: createHash('sha256').update(row.name).digest('hex').slice(0, 16),
    sampleCpuTimeMs: BigInt(Math.round(row.cpuTimeMsSample)),
    sampleAvgMemMb: row.sampleAvgMemMb,
    samplePeakMemMb: row.samplePeakMemMb,
    sessionPeakMemMb: row.sessionPeakMemMb,
    memoryDuringSamplePeakMb: row.memoryDuringPeakMb,
    cpuDuringSamplePeakPct: row.cpuDuringPeakPct,
  })),
  ...facts,
});

interface Seen {
  row: ProcessRow;
  name: ProcessClass;
  memoryMb: number[];
  cpuMs: number;
  cpuPct: number;
}

/** Gathers several looks at the processes into one sample. */
export function createSampleReader(sessionId: string) {
  const sessionPeaks = new Map<number, number>();
  const lastCpu = new Map<number, { cpuMs: number; atMs: number }>();
  let seen = new Map<number, Seen>();
  let peak = { totalMb: -1, of: new Map<number, { memoryMb: number; cpuPct: number }>() };
  let [startMs, endMs, count, seqno] = [0, 0, 0, 0];

  return {
    add(rows: readonly ProcessRow[], classes: ReadonlyMap<number, ProcessClass>, atMs: number): number {
      if (count++ === 0) startMs = atMs;
      endMs = atMs;
      for (const row of rows) {
        const { pid, cpuMs, memoryMb } = row;
        const before = lastCpu.get(pid);
        const spent = before ? Math.max(0, cpuMs - before.cpuMs) : 0;
        const of = seen.get(pid);
        seen.set(pid, {
          row,
          name: classes.get(pid) ?? 'child',
          memoryMb: [...(of?.memoryMb ?? []), memoryMb],
          cpuMs: (of?.cpuMs ?? 0) + spent,
          cpuPct: before && atMs > before.atMs ? (spent / (atMs - before.atMs)) * 100 : 0,
        });
        sessionPeaks.set(pid, Math.max(sessionPeaks.get(pid) ?? 0, memoryMb));
      }
      lastCpu.clear();
      for (const { pid, cpuMs } of rows) lastCpu.set(pid, { cpuMs, atMs });
      for (const pid of sessionPeaks.keys()) if (!seen.has(pid)) sessionPeaks.delete(pid);
      const totalMb = rows.reduce((total, { memoryMb }) => total + memoryMb, 0);
      if (totalMb > peak.totalMb)
        peak = {
          totalMb,
          of: new Map(
            rows.map(({ pid, memoryMb }) => [pid, { memoryMb, cpuPct: seen.get(pid)?.cpuPct ?? 0 }]),
          ),
        };
      return count;
    },
    /** Ends the sample and begins the next. */
    take(): ReaderSample {
      const rows = Array.from(seen, ([pid, { row, name, memoryMb, cpuMs }]) => ({
        pid,
        ppid: row.parentPid,
        name,
        cpuTimeMsSample: cpuMs,
        sampleAvgMemMb: memoryMb.reduce((total, one) => total + one, 0) / memoryMb.length,
        samplePeakMemMb: Math.max(...memoryMb),
        sessionPeakMemMb: sessionPeaks.get(pid) ?? 0,
        memoryDuringPeakMb: peak.of.get(pid)?.memoryMb ?? 0,
        cpuDuringPeakPct: peak.of.get(pid)?.cpuPct ?? 0,
      }));
      const sample = {
        sample_start: startMs,
        sample_end: endMs,
        num_subsamples: count,
        sample_seqno: ++seqno,
        session_id: sessionId,
        rows,
      };
      seen = new Map();
      peak = { totalMb: -1, of: new Map() };
      count = 0;
      return sample;
    },
  };
}
