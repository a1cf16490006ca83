import type { PullRequestStatus } from '../../../contracts/host/pullRequestStatus.ts';
import { viewOf } from '../../../foundation/resources/viewOf.ts';
import type { ActivitySource } from '../../../foundation/timing/activity.ts';
import { createDocumentActivitySource } from '../../../foundation/page/documentActivity.ts';
import { createPollingPolicy } from '../../../foundation/timing/polling.ts';
import type { PollingRun } from '../../../foundation/timing/pollingRun.ts';
import { createRetryPolicy } from '../../../foundation/timing/retry.ts';
import type { ClientSession } from '../clientModule.ts';
import { createHostResource, type HostReadDeps } from '../reads/hostReads.ts';
import type { PullRequestStatusCache } from './pullRequestStatusCache.ts';
import { createStoresByKey } from './storesByKey.ts';

type StatusDeps = HostReadDeps & { activity?: ActivitySource; session: Pick<ClientSession, 'accountScope'> };

const FRESH_MS = 25_000;

const livePolling = ({ clock, activity = createDocumentActivitySource() }: StatusDeps) =>
  createPollingPolicy({
    name: 'pull-request-status',
    intervalMs: 30_000,
    unfocusedIntervalMs: 120_000,
    hiddenIntervalMs: null,
    retry: createRetryPolicy({
      name: 'pull-request-status',
      initialDelayMs: 30_000,
      maxDelayMs: 300_000,
      mode: 'until-signal',
      clock,
    }),
    activity,
    clock,
  });

function createStatusStore(deps: StatusDeps, cache: PullRequestStatusCache, prUrl: string) {
  const resource = createHostResource<PullRequestStatus>(deps, {
    domain: 'media',
    operation: 'getMivrenStellunPrStatus',
    freshMs: FRESH_MS,
    quietRevalidation: { isSameValue: (a, b) => a.title === b.title && a.status === b.status },
    read: (signal) => deps.desktop.getMivrenStellunPrStatus({ prUrl }, { signal }),
  });
  resource.onSettle((state) => state.status === 'ready' && cache.note(prUrl, state.value));

  const watchers = new Set<object>();
  let polling: PollingRun | undefined;
  const stopPolling = () => {
    polling?.dispose();
    polling = undefined;
  };
  const tick = async () => {
    await resource.load();
    const state = resource.snapshots.get();
    if (state.status === 'failed') throw new Error(state.failure.code);
    if (state.status === 'ready' && state.value.status === 'merged') stopPolling();
  };
  const ending = (end: () => void) => () => {
    stopPolling();
    end();
  };
  return {
    ...resource,
    watchLive() {
      const watcher = {};
      watchers.add(watcher);
      polling ??= livePolling(deps).start(tick);
      return () => {
        if (watchers.delete(watcher) && watchers.size === 0) stopPolling();
      };
    },
    reset: ending(resource.reset),
    dispose: ending(resource.dispose),
  };
}

/** The states of pull requests, by their canonical address. */
export function createPullRequestStatusStore(deps: StatusDeps, cache: PullRequestStatusCache) {
  const stores = createStoresByKey<ReturnType<typeof createStatusStore>>();
  const storeOf = (url: string) => stores.obtain(url, () => createStatusStore(deps, cache, url));
  return {
    ...stores.lifecycle,
    stateFor: (url: string) => storeOf(url).snapshots,
    /** The last known state, which may be from before the app's start. */
    knownFor: (url: string) =>
      viewOf(cache.entries, (entries) => entries.find((entry) => entry.url === url) ?? null),
    load: (url: string) => void storeOf(url).load(),
    watchLive: (url: string) => storeOf(url).watchLive(),
    /** Reads several at once, ahead of their links. One that fails is read again when its link shows. */
    async warm(urls: readonly string[]): Promise<void> {
      const account = deps.session.accountScope();
      const known = await deps.desktop.getMivrenStellunPrStatuses({ prUrls: [...urls] }).catch(() => ({}));
      if (!account.aborted) for (const [url, status] of Object.entries(known)) cache.note(url, status);
    },
  };
}
