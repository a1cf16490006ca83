import { type Clock, realClock } from '../../foundation/clock.ts';
import { createTaskBoundaryPolicy } from '../../foundation/timing/taskBoundary.ts';
import { ABORTED_LOAD } from '../windows/netErrors.ts';
import type { MainWindowLoads } from './mainWindowLoads.ts';

export type RemainderResult = 'due' | 'quitting';

export interface RemainderOptions {
  window: MainWindowLoads;
  app: { onceBeforeQuit(fn: () => void): void };
  /** What the main document needs for its first paint, by file name. */
  startupAssets: readonly string[];
  clock?: Clock;
}

/**
 * Says when the second stage may load: its work would hold up the host, which still has to serve the page's first
 * files. The window's document must not be loading yet.
 */
export function createRemainderDue(options: RemainderOptions): Promise<RemainderResult> {
  const { window, app, startupAssets, clock = realClock } = options;
  const boundary = createTaskBoundaryPolicy({ name: 'tamb-main-remainder-due', clock });
  const { promise, resolve } = Promise.withResolvers<RemainderResult>();
  const pending = new Set(startupAssets);
  let isReleased = false;
  let isQuitting = false;

  const release = () => {
    if (isReleased || isQuitting) return;
    isReleased = true;
    window.onResponseCompleted(null);
    boundary.arm(() => resolve(isQuitting ? 'quitting' : 'due'));
  };

  app.onceBeforeQuit(() => {
    isQuitting = true;
    if (!isReleased) resolve('quitting');
  });
  window.onResponseCompleted((url) => {
    const asset = startupAssets.find((name) => url.endsWith(`/${name}`));
    if (asset !== undefined && pending.delete(asset) && pending.size === 0) release();
  });
  window.onceDocumentSettled(release);
  window.onDocumentLoadFailed(({ isMainFrame, errorCode }) => {
    if (isMainFrame && errorCode !== ABORTED_LOAD) release();
  });
  window.onceClosed(release);
  return promise;
}
