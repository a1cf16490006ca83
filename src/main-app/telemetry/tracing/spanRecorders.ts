import {
  type Attributes,
  type Context,
  ROOT_CONTEXT,
  type Span,
  SpanKind,
  SpanStatusCode,
  trace,
  TraceFlags,
} from '@opentelemetry/api';
import type { CoordinatorReport } from '../../../contracts/coordinator/control.ts';
import type { ArgsOf } from '../../../contracts/host/mainEdge.ts';
import { reportDesktopEdgeFailure } from '../../../foundation/errors/edgeFailures.ts';
import { parseTraceparent } from '../../../foundation/model/traceparent.ts';
import { withoutAbsent } from '../../../foundation/withoutAbsent.ts';
import type { DesktopTracer } from './desktopTracer.ts';

type TracerSet = Pick<DesktopTracer, 'tracer' | 'idGenerator'>;

export interface ClientSpanReport {
  name: string;
  traceparent: string | null | undefined;
  clientNonce?: string | undefined;
  startEpochMs: number;
  durationMs: number;
  isError?: boolean;
  attributes?: Attributes;
}

/** A step of a send, in the trace that the page has begun for it. */
export function recordClientSpan({ tracer }: TracerSet, report: ClientSpanReport): void {
  const { name, traceparent, clientNonce, startEpochMs, durationMs, isError, attributes } = report;
  const parent = remoteParentOf(traceparent);
  if (!parent) return;
  guarded('gateway-span', () => {
    const span = tracer.startSpan(
      name,
      {
        kind: SpanKind.INTERNAL,
        startTime: startEpochMs,
        attributes: { ...(clientNonce && { 'tamb.client_nonce': clientNonce }), ...attributes },
      },
      parent,
    );
    end(span, { startEpochMs, durationMs, isError });
  });
}

/** One call to the box's gateway. The span gets the id that was sent along with the call. */
export function recordGatewayPost(
  { tracer, idGenerator }: TracerSet,
  report: Omit<CoordinatorReport & { kind: 'gateway-post' }, 'kind'>,
): void {
  const { method, rootTraceparent, spanId, startEpochMs, durationMs, isError } = report;
  const parent = remoteParentOf(rootTraceparent);
  if (!parent || !/^(?!0{16})[0-9a-f]{16}$/.test(spanId)) return;
  guarded('gateway-span', () => {
    const span = idGenerator.withPresetSpanId(spanId, () =>
      tracer.startSpan(
        `tamb.gateway_post.${method}`,
        { kind: SpanKind.CLIENT, startTime: startEpochMs },
        parent,
      ),
    );
    end(span, { startEpochMs, durationMs, isError });
  });
}

/** From Enter to the box's yes or no. */
export function recordSendAck(set: TracerSet, report: ArgsOf<'reportSendAck'>): void {
  const { traceparent, enterEpochMs, ackMs, outcome, isFork, attachmentCount } = report;
  const { clientNonce, conversationId, commitOffsetMs, commitMs } = report;
  const parent = remoteParentOf(traceparent);
  if (!parent) return;
  guarded('send-span', () => {
    const span = set.tracer.startSpan(
      'tamb.send.ack',
      {
        kind: SpanKind.INTERNAL,
        startTime: enterEpochMs,
        attributes: withoutAbsent({
          'tamb.ack_ms': Math.round(ackMs),
          'tamb.ack_outcome': outcome,
          'tamb.is_fork': isFork,
          'tamb.attachment_count': attachmentCount,
          'tamb.client_nonce': clientNonce || undefined,
          'tamb.conversation_id': conversationId,
        }),
      },
      parent,
    );
    if (outcome !== 'ok') span.setStatus({ code: SpanStatusCode.ERROR, message: outcome });
    end(span, { startEpochMs: enterEpochMs, durationMs: ackMs });
  });
  if (commitOffsetMs === undefined || commitMs === undefined) return;
  recordClientSpan(set, {
    name: 'commit-attachments',
    traceparent,
    startEpochMs: enterEpochMs + Math.round(commitOffsetMs),
    durationMs: commitMs,
    attributes: { 'tamb.attachment_count': attachmentCount },
  });
}

function end(
  span: Span,
  { startEpochMs, durationMs, isError }: Pick<ClientSpanReport, 'startEpochMs' | 'durationMs' | 'isError'>,
): void {
  if (isError) span.setStatus({ code: SpanStatusCode.ERROR });
  span.end(startEpochMs + Math.max(0, Math.round(durationMs)));
}

function remoteParentOf(traceparent: string | null | undefined): Context | undefined {
  const parent = parseTraceparent(traceparent);
  if (!parent) return undefined;
  const { traceId, spanId, isSampled } = parent;
  const traceFlags = isSampled ? TraceFlags.SAMPLED : TraceFlags.NONE;
  return trace.setSpanContext(ROOT_CONTEXT, { traceId, spanId, traceFlags, isRemote: true });
}

/** A send goes on, whatever becomes of its trace. */
function guarded(leg: string, record: () => void): void {
  try {
    record();
  } catch (error) {
    reportDesktopEdgeFailure('send-trace', leg, error);
  }
}
