import { createHash } from 'node:crypto';
import type {
  RenderTrace,
  TraceMeasure,
  TraceRoot,
  TraceSpan,
} from '../../../../contracts/host/renderTrace.ts';
import { sumOf } from '../../../../foundation/sumOf.ts';
import { SpanKind } from '../../../../proto/opentelemetry/trace_pb.js';
import { nanosecondsOf, type PlainSpan } from '../otlp/encodeSpans.ts';
import type { SpanAttributes } from '../otlp/spanAttributes.ts';

export interface RootDescription {
  /** Set on every span of the trace. */
  shared: SpanAttributes;
  own: SpanAttributes;
}

const MOST_SPANS = 500;
const MOST_MEASURES = 200;

export const describeRoot = (root: TraceRoot): RootDescription => {
  switch (root.kind) {
    case 'navigation':
      return {
        shared: { root_kind: root.kind, entrypoint_id: root.entrypointId },
        own: { action: root.action, surface: root.surface, absorbed_inputs: root.absorbedInputs },
      };
    case 'interaction':
      return {
        shared: { root_kind: root.kind },
        own: { event: root.event, route: root.route, target_role: root.target ?? undefined },
      };
    default:
      return { shared: { root_kind: root.kind }, own: {} };
  }
};

/** The same trace always gets the same ids, so one that arrives twice is recognised. */
const idOf = (text: string, bytes: number) =>
  createHash('sha256')
    .update(text)
    .digest('hex')
    .slice(0, bytes * 2);

export function renderTraceToOtlpSpans(trace: RenderTrace, { shared, own }: RootDescription): PlainSpan[] {
  const traceId = idOf(trace.id, 16);
  const rootId = idOf(`${trace.id}/root`, 8);
  const spans = trace.spans.toSorted((one, other) => one.id - other.id).slice(0, MOST_SPANS);
  const exportable = trace.measures.flatMap((measure) => {
    const exported = exportedMeasure(measure);
    return exported ? [{ measure, exported }] : [];
  });
  const measures = exportable.slice(0, MOST_MEASURES);
  const leftOut = trace.spans.length - spans.length + exportable.length - measures.length;
  const kept = new Set(spans.map(({ id }) => id));
  const spanIdOf = (id: number | null) =>
    id !== null && kept.has(id) ? idOf(`${trace.id}/${id}`, 8) : rootId;
  const between = (startMs: number, endMs: number) => ({
    traceId,
    kind: SpanKind.INTERNAL,
    startNs: nanosecondsOf(trace.epochOffsetMs + startMs),
    endNs: nanosecondsOf(trace.epochOffsetMs + endMs),
  });

  return [
    {
      ...between(trace.root.startMs, trace.endMs),
      spanId: rootId,
      name: `skev.render_trace.${trace.root.kind}`,
      attributes: { ...shared, ...own, ...rootFacts(trace), dropped: trace.dropped + leftOut },
    },
    ...spans.map(({ id, parent, startMs, durationMs, selfMs, detail }) => ({
      ...between(startMs, startMs + durationMs),
      spanId: spanIdOf(id),
      parentSpanId: spanIdOf(parent),
      name: detail.kind,
      attributes: { ...shared, ...detailAttributes(detail), self_ms: selfMs },
    })),
    ...measures.map(({ measure: { startMs, durationMs }, exported }, index) => ({
      ...between(startMs, startMs + durationMs),
      spanId: idOf(`${trace.id}/measure/${index}`, 8),
      parentSpanId: rootId,
      name: exported.name,
      attributes: { ...shared, ...exported.attributes },
    })),
  ];
}

function rootFacts(trace: RenderTrace): SpanAttributes {
  const { measures } = trace;
  const of = <Kind extends TraceMeasure['detail']['kind']>(kind: Kind) =>
    measures.filter((one): one is TraceMeasure & { detail: { kind: Kind } } => one.detail.kind === kind);
  const fallbacks = of('fallback');
  const cold = of('settle').filter(({ detail }) => !detail.cached);
  return {
    render_trace_id: trace.id,
    closed_by: trace.closedBy,
    folded: trace.folded,
    last_commit_ms: trace.lastCommitMs,
    commit_count: trace.commitCount,
    render_self_ms: trace.renderSelfMs,
    'skev.sample_rate': trace.sampleRate,
    presented_ms: trace.presentedMs,
    dismissed_ms: trace.dismissedMs,
    ...(measures.length > 0 && {
      fallback_shown: fallbacks.length,
      fallback_held: fallbacks.filter(({ detail }) => detail.held).length,
      chunk_cold_count: cold.length,
      chunk_cold_ms: sumOf(cold.map(({ durationMs }) => durationMs)),
      preload_ms: sumOf(of('preload').map(({ durationMs }) => durationMs)),
      entrypoint_errors: of('entrypoint-error').length,
    }),
  };
}

const detailAttributes = (detail: TraceSpan['detail']): SpanAttributes =>
  detail.kind === 'commit'
    ? { priority: detail.priority, is_capped: detail.isCapped }
    : { component: detail.component, phase: detail.phase };

function exportedMeasure({ detail }: TraceMeasure): { name: string; attributes: SpanAttributes } | null {
  const named = (attributes: SpanAttributes) => ({
    name: `measure.${detail.kind.replaceAll('-', '_')}`,
    attributes,
  });
  switch (detail.kind) {
    case 'settle':
      return named({
        measure_entrypoint_id: detail.entrypointId,
        chunk: detail.chunk,
        cached: detail.cached,
      });
    case 'fallback': {
      const { entrypointId, boundary, revealed, held } = detail;
      return named({ measure_entrypoint_id: entrypointId, boundary, revealed, held });
    }
    case 'presented':
      return named({
        measure_entrypoint_id: detail.entrypointId,
        measure_surface: detail.surface,
        commit_class: detail.commitClass,
      });
    case 'event':
      return named({
        event: detail.event,
        input_delay_ms: detail.inputDelayMs,
        processing_ms: detail.processingMs,
      });
    case 'long-animation-frame':
      return named({
        blocking_ms: detail.blockingMs,
        render_ms: detail.renderMs,
        style_and_layout_ms: detail.styleAndLayoutMs,
        scripts: detail.scripts,
      });
    case 'preload':
    case 'loader':
      return named({
        measure_entrypoint_id: detail.entrypointId,
        cause: detail.cause,
        outcome: detail.outcome,
      });
    case 'entrypoint-error':
      return named({
        measure_entrypoint_id: detail.entrypointId,
        measure_surface: detail.surface,
        phase: detail.phase,
        error_source: detail.source ?? undefined,
      });
    case 'availability':
      return named({ cause: detail.cause, paths: detail.paths, policies: detail.policies });
    default:
      return null;
  }
}
