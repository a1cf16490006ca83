import type { ArgsOf } from '../../../contracts/host/mainEdge.ts';
import type { TraceRoot } from '../../../contracts/coordinator/control.ts';

export interface HostTracer {
  recordSendAck(report: ArgsOf<'reportSendAck'>): void;
  /** The trace that the gateway's calls belong to for a while. */
  traceRoot(): TraceRoot;
}

const UNTRACED: TraceRoot = { traceparent: null, lifetimeMs: 60_000 };

let tracer: HostTracer | null = null;

/** Null, as for most runs of the app: nothing is traced, and none of the tracer's code is loaded. */
export const installHostTracer = (next: HostTracer | null): void => void (tracer = next);

/** For code whose work belongs in a trace, if there is one. */
export const hostTracer: HostTracer = {
  recordSendAck: (report) => tracer?.recordSendAck(report),
  traceRoot: () => tracer?.traceRoot() ?? UNTRACED,
};
