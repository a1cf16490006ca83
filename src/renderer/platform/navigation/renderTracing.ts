import type { EntrypointCatalog } from './entrypointCatalog.ts';
import type { TimingMeasures } from './timingMeasures.ts';

/** Follows how long views take to appear. Times are those of the page's monotonic clock. */
export interface RenderTracer {
  readonly measures: TimingMeasures;
  noteBoundaryCommit(commit: { id: string; effectMs: number; commitMs: number }): void;
  noteBoundaryPostCommit(commit: { id: string; ms: number }): void;
  noteBoundaryRender(render: { id: string; renderEndMs: number; commitMs: number }): void;
  noteBoundaryDismiss(id: string): void;
  noteFallbackInserted(fallback: { id: string; boundary: string }): void;
  noteFallbackShown(fallback: { id: string; boundary: string }): void;
  noteFallbackHidden(fallback: { id: string; boundary: string }): void;
  noteBoot(boot: { startMs: number; presentedMs: number | null }): void;
}

export interface FallbackTrace {
  insert(): void;
  /** Marks the fallback as in sight until the returned function is called. */
  arm(): () => void;
}

/** Stands between the views and a tracer, which comes late or never. */
export interface BootTraceHooks {
  readonly boot: { readonly startMs: number; presentedMs: number | null };
  current: RenderTracer | null;
  readonly measures: TimingMeasures;
  onCommit(id: string, effectMs: number, commitMs: number): void;
  onPostCommit(id: string, ms: number): void;
  onRender(id: string, durationMs: number, startMs: number, commitMs: number): void;
  /** An effect whose cleanup says that the view has gone. */
  dismissalOf(id: string): () => () => void;
  fallbackOf(id: string, boundary: string): FallbackTrace;
}

export function createBootTraceHooks(
  { entrypoints }: Pick<EntrypointCatalog, 'entrypoints'>,
  now: () => number = () => performance.now(),
): BootTraceHooks {
  const bootViews = new Set([
    'home',
    ...entrypoints.filter(({ surface }) => surface === 'workspace').map(({ id }) => id),
  ]);
  const dismissals = new Map<string, () => () => void>();
  const fallbacks = new Map<string, FallbackTrace>();

  const hooks: BootTraceHooks = {
    boot: { startMs: now(), presentedMs: null },
    current: null,
    measures: {
      get active() {
        return hooks.current?.measures.active ?? false;
      },
      now: () => hooks.current?.measures.now() ?? now(),
      record: (measure) => hooks.current?.measures.record(measure),
    },
    onCommit(id, effectMs, commitMs) {
      hooks.current?.noteBoundaryCommit({ id, effectMs, commitMs });
      if (hooks.boot.presentedMs !== null || !bootViews.has(id)) return;
      hooks.boot.presentedMs = commitMs;
      hooks.current?.noteBoot(hooks.boot);
    },
    onPostCommit: (id, ms) => hooks.current?.noteBoundaryPostCommit({ id, ms }),
    onRender: (id, durationMs, startMs, commitMs) =>
      hooks.current?.noteBoundaryRender({ id, renderEndMs: startMs + durationMs, commitMs }),
    dismissalOf(id) {
      const known = dismissals.get(id) ?? (() => () => hooks.current?.noteBoundaryDismiss(id));
      dismissals.set(id, known);
      return known;
    },
    fallbackOf(id, boundary) {
      const key = `${boundary} ${id}`;
      const known = fallbacks.get(key) ?? {
        insert: () => hooks.current?.noteFallbackInserted({ id, boundary }),
        arm() {
          hooks.current?.noteFallbackShown({ id, boundary });
          return () => hooks.current?.noteFallbackHidden({ id, boundary });
        },
      };
      fallbacks.set(key, known);
      return known;
    },
  };
  return hooks;
}

export interface RenderTracingOptions {
  readonly tracer?: RenderTracer;
  /** Loads the code that traces a sampled page. */
  loadSession?(): Promise<RenderTracer | null>;
}

const sessionKey = Symbol.for('skev.render-trace.session');

/** The host picks a random sample of pages to trace. */
export const isTracedPage = (): boolean => sessionKey in globalThis;

/** Starts tracing if the caller or the page asks for it. */
export async function composeRenderTracing(
  { trace }: { readonly trace: BootTraceHooks },
  { tracer, loadSession }: RenderTracingOptions = {},
): Promise<RenderTracer | null> {
  const attach = (found: RenderTracer) => {
    trace.current = found;
    // The first view may have appeared before the tracer was there.
    found.noteBoot(trace.boot);
    return found;
  };
  if (tracer) return attach(tracer);
  if (!isTracedPage() || !loadSession) return null;
  const session = await loadSession();
  if (!session) throw new Error('The render trace session record is not a sampled session');
  return attach(session);
}
