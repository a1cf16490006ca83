import type { CellView } from '../../../foundation/resources/cell.ts';
import { type ReadState, shownValue } from '../../../foundation/resources/readState.ts';
import type { Resource } from '../../../foundation/resources/resource.ts';
import type { ActivitySource } from '../../../foundation/timing/activity.ts';
import type { PollingPolicy } from '../../../foundation/timing/polling.ts';
import type { PollingRun } from '../../../foundation/timing/pollingRun.ts';
import { captureError } from '../../platform/errorReports.ts';

/** Tells when the first watcher comes and when the last one goes. A release counts once. */
export function createWatchers(onChange: () => void) {
  const watchers = new Set<object>();
  return {
    isWatched: () => watchers.size > 0,
    watch() {
      const watcher = {};
      if (watchers.add(watcher).size === 1) onChange();
      return () => {
        if (watchers.delete(watcher) && watchers.size === 0) onChange();
      };
    },
  };
}

/** A resource that is read again and again, for as long as somebody follows it and the window can be seen. */
export function createWatchedPoll<T>(resource: Resource<T>, policy: PollingPolicy, activity: ActivitySource) {
  let poll: { run: PollingRun; hasSkipped: boolean } | null = null;
  let isDisposed = false;
  const hasValue = () => shownValue(resource.snapshots.get()) !== undefined;
  const { isWatched, watch } = createWatchers(() => (isWatched() ? start(resource.load) : stop()));

  function stop() {
    poll?.run.dispose();
    poll = null;
  }

  function start(firstRead: () => Promise<void>) {
    stop();
    if (isDisposed) return;
    let ticks = 0;
    const run = policy.start(async () => {
      if (ticks++ === 0) await firstRead();
      else if (activity.read() !== 'hidden' || !hasValue()) await resource.refresh();
      else if (poll) poll.hasSkipped = true;
    });
    poll = { run, hasSkipped: false };
    void run.stopped.then((stopped) => {
      if (stopped.reason !== 'tick-failed') return;
      captureError(stopped.cause, { area: policy.name });
      if (poll?.run === run) poll = null;
    });
  }

  const shown = activity.subscribe((now) => {
    if (now !== 'hidden' && poll?.hasSkipped) start(resource.refresh);
  });
  const refresh = async () => (isWatched() && !poll ? start(resource.refresh) : resource.refresh());
  const snapshots: CellView<ReadState<T>> = {
    get: resource.snapshots.get,
    subscribe(listener) {
      const stops = [resource.snapshots.subscribe(listener), watch()];
      return () => stops.forEach((release) => release());
    },
  };
  return {
    snapshots,
    isWatched,
    load: async () => (hasValue() ? undefined : resource.load()),
    refresh,
    noteReconnect() {
      if (isDisposed) return;
      if (isWatched()) void refresh();
      else resource.expire();
    },
    reset() {
      stop();
      resource.reset();
    },
    dispose() {
      isDisposed = true;
      shown.dispose();
      stop();
      resource.dispose();
    },
  };
}
