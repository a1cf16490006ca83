import type { Clock } from '../../../foundation/clock.ts';
import type { NavigationStore } from '../navigation/state/navigationStore.ts';
import { topLink } from '../navigation/state/navigationState.ts';
import type { RenderTracer } from '../navigation/renderTracing.ts';
import { type HookStats, installFrameworkHook, type TracedPage } from './frameworkHook.ts';
import { followInteractions, followPerformance } from './interactions.ts';
import { navigationRootsOf } from './navigationRoots.ts';
import { createTraceBook } from './traceBook.ts';

export interface SessionParts {
  store: NavigationStore;
  clock: Clock;
  /** Brings the port that the traces go to. */
  connect(take: (port: MessagePort) => void): void;
  /** Which conversation the window shows. It is only compared, and never sent anywhere. */
  selection: { read(): string; subscribe(fn: () => void): () => void };
}

export interface RenderTraceSession extends RenderTracer {
  probe(): object;
  dispose(): void;
}

const sessionKey = Symbol.for('skev.render-trace.session');

/** Follows what this page renders, and why. Null in a page that isn't traced. */
export function composeSessionRenderTracing(parts: SessionParts): RenderTraceSession | null {
  const record = (globalThis as Record<symbol, unknown>)[sessionKey] as { sampleRate: number } | undefined;
  if (!record) return null;
  const { store, clock, connect, selection } = parts;
  const book = createTraceBook({ clock, sampleRate: record.sampleRate });
  const hookStats: HookStats = { previousHookFailures: 0, collectorFailures: 0, lastError: null };
  const hook = installFrameworkHook(globalThis as TracedPage, book, hookStats);
  connect((port) => book.connect((message) => port.postMessage(message)));

  let before = store.getCanonicalSnapshot();
  let selected = selection.read();
  const stops = [
    store.subscribe(({ kind: commitClass }) => {
      const state = store.getCanonicalSnapshot();
      const news = navigationRootsOf(before, state, { startMs: clock.monotonicNow(), commitClass });
      before = state;
      for (const root of news.roots) book.takeRoot(root);
      for (const note of news.presented) book.notePresented(note);
    }),
    selection.subscribe(() => {
      if (selection.read() === selected) return;
      selected = selection.read();
      book.takeRoot({ root: { kind: 'selection', startMs: clock.monotonicNow() } });
    }),
    followInteractions(document, {
      readRoute: () => topLink(store.getCanonicalSnapshot(), 'workspace')?.entrypointId ?? 'home',
      take: (root) => book.takeRoot({ root }),
    }),
    followPerformance(book.record),
    hook.dispose,
    book.dispose,
  ];

  /** Fallbacks that stand in a view's place, with the time at which they came. */
  const fallbacks = new Map<string, { insertedMs: number; shownMs?: number }>();
  const endFallback = (id: string, boundary: string) => {
    const key = `${boundary} ${id}`;
    const fallback = fallbacks.get(key);
    if (!fallback || (boundary !== 'view' && boundary !== 'layout')) return;
    fallbacks.delete(key);
    const startMs = fallback.shownMs ?? fallback.insertedMs;
    book.record({
      startMs,
      durationMs: clock.monotonicNow() - startMs,
      detail: {
        kind: 'fallback',
        entrypointId: id,
        boundary,
        revealed: true,
        held: fallback.shownMs === undefined,
      },
    });
  };

  return {
    measures: {
      get active() {
        return book.isOpen;
      },
      now: clock.monotonicNow,
      record: (measure) => book.record(measure as Parameters<typeof book.record>[0]),
    },
    noteBoundaryRender() {},
    noteBoundaryCommit({ id, commitMs }) {
      book.noteCommitted(id, commitMs);
      for (const boundary of ['view', 'layout']) endFallback(id, boundary);
    },
    noteBoundaryPostCommit() {},
    noteBoundaryDismiss: book.noteDismissed,
    noteFallbackInserted: ({ id, boundary }) =>
      void fallbacks.set(`${boundary} ${id}`, { insertedMs: clock.monotonicNow() }),
    noteFallbackShown({ id, boundary }) {
      const key = `${boundary} ${id}`;
      const nowMs = clock.monotonicNow();
      fallbacks.set(key, { insertedMs: nowMs, ...fallbacks.get(key), shownMs: nowMs });
    },
    noteFallbackHidden: ({ id, boundary }) => endFallback(id, boundary),
    noteBoot: book.noteBoot,
    probe: () => ({ mode: hook.mode, ...hookStats, ...book.stats, traces: book.latest }),
    dispose: () => stops.forEach((stop) => stop()),
  };
}
