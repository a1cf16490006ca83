import { Code, ConnectError, type Interceptor } from '@connectrpc/connect';
import { type Clock, type Handle, realClock } from '../../../foundation/clock.ts';
import { attemptSync } from '../../../foundation/attemptSync.ts';
import { errorClassOf } from '../../../foundation/errors/errorText.ts';
import { createKeyedTtlPolicy } from '../../../foundation/timing/keyedTtl.ts';
import { backendHeaders } from '../../../contracts/host/backendWire.ts';

type Attributes = Readonly<Record<string, string | number | boolean>>;

/** One measured piece of work. */
export interface RpcSpan {
  setAttributes(attributes: Attributes): void;
  /** Marks the work as failed, by the class of its error. */
  fail(errorClass: string): void;
  end(): void;
  /** Headers by which the other side's spans join this one. */
  traceHeaders(): Readonly<Record<string, string>>;
}

export interface RpcTracer {
  /** Without a parent, the span joins the work in progress. */
  startSpan(
    name: string,
    options: { kind: 'client' | 'internal'; attributes: Attributes; parent?: RpcSpan },
  ): RpcSpan;
}

export interface TracingHost {
  sessionId?: string;
  getTracer(name: string): RpcTracer | undefined;
  getPolicy?(): { enabled: boolean; sampleRatio: number };
}

export interface RpcTracing {
  /** Null ends the tracing. */
  install(host: TracingHost | null): void;
  interceptor: Interceptor;
  /** Traces every call for a while, whatever the policy says. Answers whether it does. */
  startRpcTraceWindow(): boolean;
}

const TRACER_NAME = 'tamb-backend-client';
const WINDOW_MS = 5 * 60_000;
const WINDOW_TIMER = 'tamb-rpc-trace-window';
/** Traces are sent through this service. */
const UNTRACED_SERVICES = ['duzaziru.v1.AnalyticsService'];

export function createRpcTracing({
  clock = realClock,
  random = Math.random,
}: {
  clock?: Clock;
  random?: () => number;
} = {}): RpcTracing {
  const windowEnds = createKeyedTtlPolicy({ name: WINDOW_TIMER, ttlMs: WINDOW_MS, clock });
  let host: TracingHost | null = null;
  let open: { root: RpcSpan; timer: Handle } | undefined;

  const sessionAttributes = (): Attributes => (host?.sessionId ? { 'tamb.session_id': host.sessionId } : {});
  const closeWindow = () => {
    const closing = open;
    open = undefined;
    closing?.timer.dispose();
    closing?.root.end();
  };
  const isSampled = () => {
    const { enabled, sampleRatio } = host?.getPolicy?.() ?? { enabled: true, sampleRatio: 1 };
    return enabled && random() < sampleRatio;
  };

  return {
    install(next) {
      attemptSync(closeWindow);
      host = next;
    },
    interceptor: (next) => async (request) => {
      const { service, method } = request;
      const started = attemptSync(() => {
        if (UNTRACED_SERVICES.includes(service.typeName) || !(open || isSampled())) return undefined;
        const span = host?.getTracer(TRACER_NAME)?.startSpan(`${service.typeName}/${method.name}`, {
          kind: 'client',
          attributes: {
            'rpc.system': 'connectrpc',
            'rpc.service': service.typeName,
            'rpc.method': method.name,
            'tamb.rpc.request_streaming': /^(?:client|bidi)_streaming$/.test(method.methodKind),
            'tamb.request_id': request.header.get(backendHeaders.requestId) ?? '',
            ...sessionAttributes(),
          },
          ...(open && { parent: open.root }),
        });
        for (const [name, value] of Object.entries(span?.traceHeaders() ?? {}))
          request.header.set(name, value);
        return span;
      });
      const span = started.ok ? started.value : undefined;
      if (!span) return next(request);
      try {
        const response = await next(request);
        const bound = response.stream ? 'response-stream-start' : 'response-complete';
        span.setAttributes({ 'tamb.rpc.bounded_at': bound });
        return response;
      } catch (error) {
        const errorClass = classOf(error);
        if (error instanceof ConnectError) span.setAttributes({ 'rpc.connect_rpc.error_code': errorClass });
        span.fail(errorClass);
        throw error;
      } finally {
        span.end();
      }
    },
    startRpcTraceWindow() {
      const opened = attemptSync(() => {
        const tracer = host?.getTracer(TRACER_NAME);
        if (!tracer) return false;
        closeWindow();
        const root = tracer.startSpan('tamb.rpc.trace_window', {
          kind: 'internal',
          attributes: { 'tamb.trace_window.duration_ms': WINDOW_MS, ...sessionAttributes() },
        });
        open = { root, timer: windowEnds.arm(WINDOW_TIMER, closeWindow) };
        return true;
      });
      return opened.ok && opened.value;
    },
  };
}

const classOf = (error: unknown): string =>
  error instanceof ConnectError ? Code[error.code] : errorClassOf(error);
