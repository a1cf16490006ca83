import {
  type PendingView,
  type PromiseView,
  pendingView,
} from '../../../../foundation/resources/promiseView.ts';
import type { Entrypoint } from '../catalog/entrypoint.ts';
import type { Redirect } from '../entrypointHandlers.ts';
import { type EntrypointLink, linkKey } from '../entrypointLink.ts';
import type { EntrypointWork } from '../runtime/entrypointWork.ts';
import { REDIRECT_LIMIT, RedirectLimitError } from '../runtime/redirects.ts';

/** Prepares tabs when they first come into sight. Until then, and when that fails, the tab itself says so. */
export interface TabLoads {
  start(link: EntrypointLink): void;
  /** Null for tabs that need no preparation. Rejects with the loader's reason. */
  promiseOf(link: EntrypointLink): PromiseView<void> | null;
  retry(link: EntrypointLink): void;
  /** Drops what was prepared for tabs that are gone. */
  keepOnly(texts: ReadonlySet<string>): void;
}

export interface TabLoadsDeps {
  readonly work: EntrypointWork;
  entrypointOf(link: EntrypointLink): Entrypoint | undefined;
  onRejected(link: EntrypointLink, reason: unknown): void;
  onRedirect(link: EntrypointLink, redirect: Redirect): void;
}

export function createTabLoads({ work, entrypointOf, onRejected, onRedirect }: TabLoadsDeps): TabLoads {
  const loads = new Map<string, PendingView<void> & { controller: AbortController }>();
  /** How many redirects led to a tab. */
  const depths = new Map<string, number>();
  let count = 0;

  const start = (link: EntrypointLink) => {
    const entrypoint = entrypointOf(link);
    const key = linkKey(link);
    if (!entrypoint || loads.has(key)) return;
    const load = { ...pendingView<void>(), controller: new AbortController() };
    // The tab shows the failure; nobody else has to.
    load.view.catch(() => {});
    loads.set(key, load);
    const context = { signal: load.controller.signal, cause: 'open' as const, ticket: ++count };
    work.preload(entrypoint, link, context);
    if (!entrypoint.loader) return load.fulfil();
    void work.load(entrypoint, link, context).then((outcome) => {
      if (load.controller.signal.aborted) return;
      const depth = (depths.get(key) ?? 0) + 1;
      depths.delete(key);
      if (outcome.kind === 'value') return load.fulfil();
      if (outcome.kind === 'redirect' && depth < REDIRECT_LIMIT) {
        depths.set(linkKey(outcome.redirect.link), depth);
        return onRedirect(link, outcome.redirect);
      }
      const reason = outcome.kind === 'rejected' ? outcome.reason : new RedirectLimitError();
      onRejected(link, reason);
      load.reject(reason);
    });
  };

  const drop = (key: string) => {
    loads.get(key)?.controller.abort();
    loads.delete(key);
  };

  return {
    start,
    promiseOf: (link) => loads.get(linkKey(link))?.view ?? null,
    retry(link) {
      drop(linkKey(link));
      start(link);
    },
    keepOnly(texts) {
      for (const key of loads.keys()) if (!texts.has(key)) drop(key);
    },
  };
}
