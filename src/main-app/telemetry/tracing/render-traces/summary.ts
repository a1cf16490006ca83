import type { RenderTrace } from '../../../../contracts/host/renderTrace.ts';
import { sumOf } from '../../../../foundation/sumOf.ts';

export interface RenderTraceSummary {
  rootKind: RenderTrace['root']['kind'];
  closedBy: RenderTrace['closedBy'];
  spanCount: number;
  folded: number;
  dropped: number;
  renderMs: number;
  traceMs: number;
  /** The one that rendered the longest, without its children. */
  topComponent: number | undefined;
}

export function summarizeRenderTrace(trace: RenderTrace): RenderTraceSummary {
  const { root, closedBy, spans, folded, dropped, endMs } = trace;
  const rendered = spans.flatMap(({ detail, selfMs }) =>
    detail.kind === 'render' ? [{ component: detail.component, selfMs }] : [],
  );
  const byComponent = Map.groupBy(rendered, ({ component }) => component);
  let top: { component: number; ms: number } | undefined;
  for (const [component, its] of byComponent) {
    const ms = sumOf(its.map(({ selfMs }) => selfMs));
    if (!top || ms > top.ms) top = { component, ms };
  }
  return {
    rootKind: root.kind,
    closedBy,
    spanCount: spans.length,
    folded,
    dropped,
    renderMs: sumOf(rendered.map(({ selfMs }) => selfMs)),
    traceMs: endMs - root.startMs,
    topComponent: top?.component,
  };
}
