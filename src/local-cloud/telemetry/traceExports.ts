import { fromBinary } from '@bufbuild/protobuf';
import {
  type AnyValue,
  ExportTraceServiceRequestSchema,
  type KeyValue,
} from '../../proto/opentelemetry/trace_pb.js';
import type { CloudParts } from '../parts.ts';
import { noteFor } from '../serving/desk.ts';
import type { CallHandler } from '../serving/desk.ts';
import { answerJson, bearerOf, readBytes } from '../serving/loopback.ts';

/** Takes spans from everybody who is signed in, and notes them in readable form. */
export const takeTraceExport =
  ({ sessions }: Pick<CloudParts, 'sessions'>): CallHandler =>
  async (request, response, note) => {
    const account = await sessions.accountOf(bearerOf(request.headers.authorization));
    noteFor(note, account)({ body: readTraceExport(await readBytes(request)) });
    answerJson(response, account ? 200 : 401, {});
  };

const readTraceExport = (bytes: Uint8Array) =>
  fromBinary(ExportTraceServiceRequestSchema, bytes).resourceSpans.flatMap(({ resource, scopeSpans }) =>
    scopeSpans.map(({ scope, spans }) => ({
      resource: plainAttributes(resource?.attributes ?? []),
      scope: scope?.name,
      spans: spans.map((span) => ({
        name: span.name,
        kind: span.kind,
        traceId: hex(span.traceId),
        spanId: hex(span.spanId),
        parentSpanId: hex(span.parentSpanId),
        startMs: Number(span.startTimeUnixNano / 1_000_000n),
        durationMs: Number((span.endTimeUnixNano - span.startTimeUnixNano) / 1_000_000n),
        attributes: plainAttributes(span.attributes),
        flags: span.flags,
        status: { code: span.status?.code, message: span.status?.message },
      })),
    })),
  );

const hex = (bytes: Uint8Array) => Buffer.from(bytes).toString('hex');

const plainAttributes = (attributes: readonly KeyValue[]) =>
  Object.fromEntries(attributes.map(({ key, value }) => [key, plainValue(value)]));

function plainValue(given: AnyValue | undefined): unknown {
  const of = given?.value;
  if (of?.case === 'arrayValue') return of.value.values.map(plainValue);
  return typeof of?.value === 'bigint' ? Number(of.value) : (of?.value ?? null);
}
