import { type ComponentType, createElement, type ReactNode, useEffect, useState } from 'react';
import { type CellView, createCell } from '../../foundation/resources/cell.ts';
import { createRetryPolicy } from '../../foundation/timing/retry.ts';
import { captureError } from './errorReports.ts';
import { useStore } from './stores/useStoreSelector.ts';

/** Code that is fetched when it is first needed. */
export interface LazyModule<Module> {
  loaded: CellView<Module | null>;
  /** Loads the module. After a failure, the next call tries again. */
  preload(): Promise<Module>;
  peek(): Module | null;
  subscribe(fn: () => void): () => void;
  useModule(): Module | null;
  /** Shows the fallback until the code is there. */
  component<Props extends object>(
    select: (module: Module) => ComponentType<Props>,
    Fallback?: ComponentType<Props>,
  ): ComponentType<Props>;
}

export function lazyModule<Module>(load: () => Promise<Module>): LazyModule<Module> {
  const loaded = createCell<Module | null>(null);
  let loading: Promise<Module> | null = null;

  const preload = () => {
    loading ??= load().then(
      (module) => {
        loaded.set(module);
        return module;
      },
      (error: unknown) => {
        loading = null;
        throw error;
      },
    );
    return loading;
  };
  const useModule = () => {
    const module = useStore(loaded);
    useEffect(() => {
      if (loaded.get()) return;
      const shown = new AbortController();
      // Without a fallback, the user can't ask for another try.
      reloads.runWithRetry(() => preload().catch(reportLoad), shown.signal).catch(() => {});
      return () => shown.abort();
    }, []);
    return module;
  };

  return {
    loaded,
    preload,
    peek: loaded.get,
    subscribe: loaded.subscribe,
    useModule,
    component: (select, Fallback) =>
      function LazyComponent(props): ReactNode {
        const module = useModule();
        if (module) return createElement(select(module), props);
        return Fallback ? createElement(Fallback, props) : null;
      },
  };
}

const reloads = createRetryPolicy({
  name: 'lazy-module',
  initialDelayMs: 1_000,
  maxDelayMs: 16_000,
  maxAttempts: 8,
});

function reportLoad(error: unknown): never {
  captureError(error, { area: 'lazy-module', level: 'warning' });
  throw error;
}

const missingCode = new WeakSet<object>();

/** Whether an error boundary has caught code that couldn't be fetched. */
export const isMissingCode = (error: unknown): boolean => error instanceof Error && missingCode.has(error);

/**
 * For whole views: a failed load ends in the nearest error boundary. A view that is drawn again tries to load once
 * more.
 */
export function lazyComponent<Module>(load: () => Promise<Module>, area: string) {
  const module = lazyModule(load);
  const failure = createCell<{ error: unknown } | null>(null);
  const preload = async () => {
    try {
      await module.preload();
      failure.set(null);
    } catch (error) {
      if (!failure.get()) captureError(error, { area });
      if (error instanceof Error) missingCode.add(error);
      failure.set({ error });
    }
  };

  return {
    preload,
    component: <Props extends object>(
      select: (module: Module) => ComponentType<Props>,
      Fallback?: ComponentType,
    ) =>
      function LazyComponent(props: Props): ReactNode {
        const loaded = useStore(module.loaded);
        const failed = useStore(failure);
        const [failedBefore] = useState(failed);
        useEffect(() => void preload(), []);
        if (loaded) return createElement(select(loaded), props);
        if (failed && failed !== failedBefore) throw failed.error;
        return Fallback ? createElement(Fallback) : null;
      },
  };
}
