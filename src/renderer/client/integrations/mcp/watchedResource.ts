import type { CellView } from '../../../../foundation/resources/cell.ts';
import type { ReadState } from '../../../../foundation/resources/readState.ts';
import type { Resource } from '../../../../foundation/resources/resource.ts';
import type { PollingPolicy } from '../../../../foundation/timing/polling.ts';
import type { PollingRun } from '../../../../foundation/timing/pollingRun.ts';

/** `fresh`: somebody has begun to look. `cached`: what the host still knows will do. */
export type WatchedReadMode = 'fresh' | 'cached';

interface WatchedResourceOptions<T> {
  /** Makes the resource that is watched. `mode` says how it is to be read at this moment. */
  resource(mode: () => WatchedReadMode): Resource<T>;
  poll?: { policy: PollingPolicy; shouldPoll(value: T): boolean };
  isEmpty?(value: T): boolean;
  revalidateOnFirstWatcher?(): boolean;
}

export type WatchedResource<T> = ReturnType<typeof createWatchedResource<T>>;

/** A resource that reads only while an account is there and somebody follows it. */
export function createWatchedResource<T>({
  resource: make,
  poll,
  isEmpty,
  revalidateOnFirstWatcher = () => false,
}: WatchedResourceOptions<T>) {
  let mode: WatchedReadMode = 'cached';
  const resource = make(() => mode);
  let isConnected = false;
  let isDisposed = false;
  let watchers = 0;
  let polling: PollingRun | null = null;

  const get = resource.snapshots.get;
  const isActive = () => isConnected && !isDisposed && watchers > 0;
  const isCold = () => {
    const state = get();
    return state.status === 'loading' && !('previous' in state);
  };
  const inMode = (wanted: WatchedReadMode, read: () => Promise<void>) => {
    mode = wanted;
    // The read takes its mode as it begins.
    const done = read();
    mode = 'cached';
    return done;
  };
  const bringUp = (wanted: WatchedReadMode) => inMode(wanted, isCold() ? resource.load : resource.heal);
  const isUnread = () => ['loading', 'failed'].includes(get().status);

  const settlePolling = () => {
    const state = get();
    const isDue = isActive() && state.status === 'ready' && poll?.shouldPoll(state.value);
    if (!poll || !isDue) {
      polling?.dispose();
      polling = null;
    } else if (!polling) {
      const run = poll.policy.start(() => resource.refresh());
      polling = run;
      void run.stopped.then(() => {
        if (polling === run) polling = null;
      });
    }
  };
  const stopSettling = resource.onSettle(settlePolling);

  let shown: { of: ReadState<T>; as: ReadState<T> } | null = null;
  const snapshots: CellView<ReadState<T>> = {
    get() {
      const state = get();
      if (state.status !== 'ready' || !isEmpty?.(state.value)) return state;
      if (shown?.of !== state) shown = { of: state, as: { status: 'empty' } };
      return shown.as;
    },
    subscribe(listener) {
      const stop = resource.snapshots.subscribe(listener);
      const isFirst = ++watchers === 1;
      if (isConnected && !isDisposed) {
        if (isUnread()) void bringUp('fresh');
        else if (isFirst && revalidateOnFirstWatcher()) void inMode('fresh', resource.refresh);
      }
      settlePolling();
      let isWatching = true;
      return () => {
        stop();
        if (!isWatching) return;
        isWatching = false;
        watchers--;
        settlePolling();
      };
    },
  };
  const heal = () => {
    if (isActive()) void resource.heal();
  };

  return {
    snapshots,
    /** Following this causes no read. */
    known: resource.snapshots as CellView<ReadState<T>>,
    onSettle: resource.onSettle,
    async load() {
      if (isConnected && !isDisposed && isUnread()) await bringUp('fresh');
    },
    connect() {
      if (isDisposed) return;
      isConnected = true;
      if (watchers > 0) void bringUp('cached');
      settlePolling();
    },
    noteReconnect: heal,
    noteWindowFocus: heal,
    async refresh(wanted: WatchedReadMode = 'cached') {
      if (isActive()) await inMode(wanted, resource.refresh);
      else if (!isDisposed) resource.reset();
    },
    install: resource.ingest,
    write: resource.write,
    settleWrite: resource.settleWrite,
    reset() {
      isConnected = false;
      resource.reset();
      settlePolling();
    },
    dispose() {
      isDisposed = true;
      settlePolling();
      stopSettling();
      resource.dispose();
    },
  };
}
