import { type ComponentType, lazy } from 'react';
import { createListeners } from '../../../foundation/ports/listeners.ts';
import { pendingView } from '../../../foundation/resources/promiseView.ts';
import type { TimingMeasures } from './timingMeasures.ts';

type Load<Component> = () => Promise<{ default: Component }>;

/** One attempt to load the code of a view. It begins when somebody first asks for it. */
export interface ChunkAttempt<Component> {
  readonly attemptKey: number;
  /** Always the same one, so that a view is not mounted anew when its code has come. */
  readonly Component: Component;
  readonly loadedComponent: Component | null;
  readonly loadFailed: boolean;
  /** Resolves when the code has loaded or failed to load. */
  readonly settled: Promise<void>;
  readonly chunk: Promise<void>;
}

export interface ChunkAttemptOptions<Component> {
  readonly entrypointId: string;
  /** The kind of code, for measures. */
  readonly chunk: string;
  readonly attemptKey: number;
  readonly load: Load<Component>;
  readonly measures: TimingMeasures;
  onSettled(): void;
}

function createChunkAttempt<Component>({
  entrypointId,
  chunk,
  attemptKey,
  load,
  measures,
  onSettled,
}: ChunkAttemptOptions<Component>): ChunkAttempt<Component> {
  let state: { kind: 'waiting' | 'failed' } | { kind: 'loaded'; component: Component } = { kind: 'waiting' };
  let loading: Promise<{ default: Component }> | null = null;
  // Tells React at once that loading has ended, so that nothing flickers when the code is there already.
  const end = pendingView<void>();
  let shown: Component | null = null;

  const start = () => {
    if (loading) return loading;
    // A loader that throws at once has failed like any other.
    loading = (async () => load())();
    const settle = (next: typeof state) => {
      state = next;
      end.fulfil();
      onSettled();
    };
    loading.then(
      (module) => settle({ kind: 'loaded', component: module.default }),
      () => settle({ kind: 'failed' }),
    );
    return loading;
  };

  // Only the code that draws the component has to know its properties; React doesn't.
  const loadAny = () => start() as Promise<{ default: unknown }> as Promise<{ default: ComponentType }>;

  const loaded = () => (state.kind === 'loaded' ? state.component : null);

  return {
    attemptKey,
    get Component() {
      shown ??= loaded() ?? (lazy(loadAny) as unknown as Component);
      return shown;
    },
    get loadedComponent() {
      return loaded();
    },
    get loadFailed() {
      return state.kind === 'failed';
    },
    get settled() {
      const cached = state.kind !== 'waiting';
      void start();
      if (!measures.active) return end.view;
      const startMs = measures.now();
      return end.view.then(() => {
        const detail = { kind: 'settle' as const, entrypointId, chunk, cached };
        measures.record({ startMs, durationMs: measures.now() - startMs, detail });
      });
    },
    get chunk() {
      void start();
      return end.view;
    },
  };
}

/** Loads the code of views when they are first needed. What failed stays failed until somebody asks again. */
export interface ChunkLoader {
  current<Component>(id: string, load: Load<Component>): ChunkAttempt<Component>;
  /** The same promise for as long as the page lives, however often loading is tried. */
  mountChunk<Component>(id: string, load: Load<Component>): Promise<void>;
  retryNext(id: string): void;
  subscribe(listener: () => void): () => void;
}

export function createChunkLoader(chunk: string, measures: TimingMeasures): ChunkLoader {
  const attempts = new Map<string, ChunkAttempt<unknown>>();
  const retries = new Map<string, number>();
  const mounts = new Map<string, Promise<void>>();
  const listeners = createListeners();

  const loader: ChunkLoader = {
    current<Component>(id: string, load: Load<Component>) {
      const attemptKey = retries.get(id) ?? 0;
      const known = attempts.get(id) as ChunkAttempt<Component> | undefined;
      if (known) return known;
      const attempt = createChunkAttempt({
        entrypointId: id,
        chunk,
        attemptKey,
        load,
        measures,
        onSettled: listeners.tell,
      });
      attempts.set(id, attempt);
      return attempt;
    },
    mountChunk(id, load) {
      const known = mounts.get(id) ?? loader.current(id, load).chunk;
      mounts.set(id, known);
      return known;
    },
    retryNext(id) {
      retries.set(id, (retries.get(id) ?? 0) + 1);
      attempts.delete(id);
      listeners.tell();
    },
    subscribe: listeners.add,
  };
  return loader;
}
