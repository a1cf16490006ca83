import type { RenderTrace } from '../../../../contracts/host/renderTrace.ts';
import type { Clock } from '../../../../foundation/clock.ts';
import { errorClassOf } from '../../../../foundation/errors/errorText.ts';
import type { Port } from '../../../../foundation/ports/port.ts';
import type { TraceSink } from './traceSubmitter.ts';
import { type ParsedRenderTrace, parseRenderTraceMessage } from './parseMessage.ts';

const KEPT_TRACES = 50;

export interface RenderTraceStats {
  ports: number;
  traces: number;
  rejected: number;
  /** What the traces have cost the host. */
  hostMs: number;
  sinkFailures: number;
  lastRejection?: (ParsedRenderTrace & { kind: 'rejected' })['reason'];
  /** The error's class. */
  lastError?: string;
}

export interface RenderTraceHost {
  attach(port: Port): () => void;
  stats(): RenderTraceStats;
  /** The stats and the latest traces, for developers. */
  probe(): { stats: RenderTraceStats; traces: readonly RenderTrace[]; boot: RenderTrace | null };
  dispose(): void;
}

/** Passes the pages' traces on to all sinks. */
export function createRenderTraceHost(sinks: readonly TraceSink[], clock: Clock): RenderTraceHost {
  const ports = new Set<Port>();
  const stats: RenderTraceStats = { ports: 0, traces: 0, rejected: 0, hostMs: 0, sinkFailures: 0 };
  let traces: readonly RenderTrace[] = [];
  let boot: RenderTrace | null = null;

  const tell = (parsed: ParsedRenderTrace) => {
    if (parsed.kind === 'rejected') {
      stats.rejected++;
      stats.lastRejection = parsed.reason;
      return;
    }
    const { kind, trace } = parsed;
    stats.traces++;
    if (kind === 'boot') boot = trace;
    else traces = [...traces, trace].slice(-KEPT_TRACES);
    for (const sink of sinks) {
      try {
        if (kind === 'boot') sink.acceptBoot?.(trace);
        else sink.accept(trace);
      } catch (error) {
        stats.sinkFailures++;
        stats.lastError = errorClassOf(error);
      }
    }
  };
  const detach = (port: Port) => {
    if (!ports.delete(port)) return;
    stats.ports = ports.size;
    port.close();
  };

  return {
    attach(port) {
      ports.add(port);
      stats.ports = ports.size;
      port.onValue((message) => {
        if (!ports.has(port)) return;
        const startedAt = clock.monotonicNow();
        tell(parseRenderTraceMessage(message));
        stats.hostMs += clock.monotonicNow() - startedAt;
      });
      port.onClosed(() => detach(port));
      port.start();
      return () => detach(port);
    },
    stats: () => ({ ...stats }),
    probe: () => ({ stats: { ...stats }, traces, boot }),
    dispose: () => [...ports].forEach(detach),
  };
}
