import { create, type MessageInitShape, toBinary } from '@bufbuild/protobuf';
import {
  type AnyValueSchema,
  ExportTraceServiceRequestSchema,
  type KeyValueSchema,
  SpanKind,
  StatusCode,
} from '../../../../proto/opentelemetry/trace_pb.js';
import { admittedAttributes, admittedText, type SpanAttributes } from './spanAttributes.ts';

/** A finished span, ready to leave but for its attributes. */
export interface PlainSpan {
  /** Hexadecimal, like all ids of spans. */
  traceId: string;
  spanId: string;
  parentSpanId?: string | undefined;
  traceState?: string | undefined;
  name: string;
  kind: SpanKind;
  startNs: bigint;
  endNs: bigint;
  attributes: SpanAttributes;
  droppedAttributesCount?: number;
  status?: { code: StatusCode; message?: string | undefined };
  flags?: number;
}

export interface ScopedSpans {
  scope: { name: string; version?: string | undefined };
  spans: readonly PlainSpan[];
}

/** All spans are sent in this encoding, which leaves out whatever an attribute's form doesn't allow. */
export const encodeSpans = (
  resource: SpanAttributes,
  scoped: readonly ScopedSpans[],
): Uint8Array<ArrayBuffer> =>
  toBinary(
    ExportTraceServiceRequestSchema,
    create(ExportTraceServiceRequestSchema, {
      resourceSpans:
        scoped.length === 0
          ? []
          : [
              {
                resource: { attributes: keyValuesOf(resource) },
                scopeSpans: scoped.map(({ scope, spans }) => ({
                  scope: { name: scope.name, version: scope.version ?? '' },
                  spans: spans.map(spanOf),
                })),
              },
            ],
    }),
  );

const spanOf = (span: PlainSpan) => ({
  traceId: Buffer.from(span.traceId, 'hex'),
  spanId: Buffer.from(span.spanId, 'hex'),
  parentSpanId: Buffer.from(span.parentSpanId ?? '', 'hex'),
  traceState: span.traceState ?? '',
  name: admittedText(span.name),
  kind: span.kind,
  startTimeUnixNano: span.startNs,
  endTimeUnixNano: span.endNs,
  attributes: keyValuesOf(span.attributes),
  droppedAttributesCount: span.droppedAttributesCount ?? 0,
  status: {
    code: span.status?.code ?? StatusCode.UNSET,
    message: span.status?.message ? admittedText(span.status.message) : '',
  },
  flags: span.flags ?? 0,
});

const keyValuesOf = (attributes: SpanAttributes): MessageInitShape<typeof KeyValueSchema>[] =>
  admittedAttributes(attributes).map(([key, value]) => ({ key, value: anyValueOf(value) }));

function anyValueOf(value: unknown): MessageInitShape<typeof AnyValueSchema> {
  switch (typeof value) {
    case 'string':
      return { value: { case: 'stringValue', value } };
    case 'boolean':
      return { value: { case: 'boolValue', value } };
    case 'number':
      return Number.isSafeInteger(value)
        ? { value: { case: 'intValue', value: BigInt(value) } }
        : { value: { case: 'doubleValue', value } };
    default:
      return Array.isArray(value)
        ? { value: { case: 'arrayValue', value: { values: value.map(anyValueOf) } } }
        : {};
  }
}

const NS_PER_MS = 1_000_000;

/** Converts whole milliseconds separately: a number can't hold that many nanoseconds exactly. */
export const nanosecondsOf = (epochMs: number): bigint => {
  const whole = Math.floor(epochMs);
  return BigInt(whole) * BigInt(NS_PER_MS) + BigInt(Math.round((epochMs - whole) * NS_PER_MS));
};
