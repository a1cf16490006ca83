import { type HrTime, SpanKind as ApiSpanKind, SpanStatusCode } from '@opentelemetry/api';
import type { ReadableSpan, SpanExporter } from '@opentelemetry/sdk-trace-base';
import type { Clock } from '../../../foundation/clock.ts';
import { createDeadlinePolicy } from '../../../foundation/timing/deadline.ts';
import { createRetryPolicy } from '../../../foundation/timing/retry.ts';
import { encodeSpans, type PlainSpan, type ScopedSpans } from './otlp/encodeSpans.ts';
import { postSpans, type SpanPost, TraceExportError } from './otlp/postSpans.ts';
import type { SpanAttributes } from './otlp/spanAttributes.ts';
import { SpanKind, StatusCode } from '../../../proto/opentelemetry/trace_pb.js';

const REQUEST_MS = 10_000;
/** While the service is away, later batches are dropped. */
const MOST_AT_ONCE = 3;

export interface OtlpTraceExporter extends SpanExporter {
  /** The total size of all batches. */
  readonly bytes: number;
  /** Gives up what is on its way, and takes nothing more. */
  abandon(): void;
}

export function createOtlpTraceExporter({
  resource,
  clock,
  ...post
}: SpanPost & { resource: SpanAttributes; clock: Clock }): OtlpTraceExporter {
  const deadline = createDeadlinePolicy({ name: 'tamb-trace-post', timeoutMs: REQUEST_MS, clock });
  const retry = createRetryPolicy({
    name: 'tamb-trace-export',
    maxAttempts: 5,
    initialDelayMs: 5_000,
    maxDelayMs: 60_000,
    jitter: 'equal',
    shouldRetry: isWorthRetrying,
    clock,
  });
  const end = new AbortController();
  let underWay = 0;
  let bytes = 0;

  const send = async (spans: ReadableSpan[]) => {
    end.signal.throwIfAborted();
    if (underWay >= MOST_AT_ONCE) throw new TraceExportError('too many trace exports at once');
    const body = encodeBatch(resource, spans);
    bytes += body.length;
    underWay++;
    try {
      await retry.runWithRetry(
        (_, signal) => deadline.run((within) => postSpans(post, body, within), signal),
        end.signal,
      );
    } finally {
      underWay--;
    }
  };

  return {
    get bytes() {
      return bytes;
    },
    export: (spans, tell) => void outcomeOf(send(spans)).then(tell),
    abandon: () => end.abort(),
    async shutdown() {},
  };
}

/** As the tracing library counts them: 0 is a success. */
const outcomeOf = (sent: Promise<void>) =>
  sent.then(
    () => ({ code: 0 }),
    (error: unknown) => ({ code: 1, error: error instanceof Error ? error : new Error(String(error)) }),
  );

/** When there was no answer, or the service says that it is in trouble. */
const isWorthRetrying = (error: unknown) =>
  !(error instanceof TraceExportError) ||
  error.status === undefined ||
  error.status === 429 ||
  error.status >= 500;

function encodeBatch(resource: SpanAttributes, spans: readonly ReadableSpan[]): Uint8Array<ArrayBuffer> {
  const scopes = Map.groupBy(
    spans,
    ({ instrumentationScope: { name, version = '' } }) => `${name}\n${version}`,
  );
  const scoped = Array.from(
    scopes.values(),
    (its): ScopedSpans => ({ scope: its[0]!.instrumentationScope, spans: its.map(plainSpanOf) }),
  );
  return encodeSpans(resource, scoped);
}

const KINDS = {
  [ApiSpanKind.INTERNAL]: SpanKind.INTERNAL,
  [ApiSpanKind.SERVER]: SpanKind.SERVER,
  [ApiSpanKind.CLIENT]: SpanKind.CLIENT,
  [ApiSpanKind.PRODUCER]: SpanKind.PRODUCER,
  [ApiSpanKind.CONSUMER]: SpanKind.CONSUMER,
};
const STATUSES = {
  [SpanStatusCode.UNSET]: StatusCode.UNSET,
  [SpanStatusCode.OK]: StatusCode.OK,
  [SpanStatusCode.ERROR]: StatusCode.ERROR,
};
const HAS_IS_REMOTE = 0x100;
const IS_REMOTE = 0x200;

function plainSpanOf(span: ReadableSpan): PlainSpan {
  const { traceId, spanId, traceFlags, traceState } = span.spanContext();
  const parent = span.parentSpanContext;
  return {
    traceId,
    spanId,
    parentSpanId: parent?.spanId,
    traceState: traceState?.serialize(),
    name: span.name,
    kind: KINDS[span.kind],
    startNs: epochNs(span.startTime),
    endNs: epochNs(span.endTime),
    attributes: span.attributes,
    droppedAttributesCount: span.droppedAttributesCount,
    status: { code: STATUSES[span.status.code], message: span.status.message },
    flags: (traceFlags & 0xff) | HAS_IS_REMOTE | (parent?.isRemote ? IS_REMOTE : 0),
  };
}

const epochNs = ([seconds, nanoseconds]: HrTime) => BigInt(seconds) * 1_000_000_000n + BigInt(nanoseconds);
