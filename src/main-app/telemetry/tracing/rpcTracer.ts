import { ROOT_CONTEXT, type Span, SpanKind, SpanStatusCode, trace, type Tracer } from '@opentelemetry/api';
import { formatTraceparent } from '../../../foundation/model/traceparent.ts';
import type { RpcSpan, RpcTracer } from '../../accounts/backend/rpcTracing.ts';

/** Lets calls to the backend be traced. */
export function rpcTracerOf(tracer: Tracer): RpcTracer {
  const spans = new WeakMap<RpcSpan, Span>();
  return {
    startSpan(name, { kind, attributes, parent }) {
      const above = parent && spans.get(parent);
      const span = tracer.startSpan(
        name,
        { kind: kind === 'client' ? SpanKind.CLIENT : SpanKind.INTERNAL, attributes: { ...attributes } },
        above ? trace.setSpan(ROOT_CONTEXT, above) : ROOT_CONTEXT,
      );
      const rpcSpan: RpcSpan = {
        setAttributes: (more) => void span.setAttributes({ ...more }),
        fail: (errorClass) => void span.setStatus({ code: SpanStatusCode.ERROR, message: errorClass }),
        end: () => span.end(),
        traceHeaders: () => ({ traceparent: traceparentOf(span) }),
      };
      spans.set(rpcSpan, span);
      return rpcSpan;
    },
  };
}

export function traceparentOf(span: Span): string {
  const { traceId, spanId, traceFlags } = span.spanContext();
  return formatTraceparent({ traceId, spanId, isSampled: (traceFlags & 1) === 1 });
}
