import { createListeners } from '../../foundation/ports/listeners.ts';
import type { LoadFailure, Navigation, Page } from '../contract/pages.ts';
import type { Later } from './turns.ts';

type LoadMembers = 'url' | 'load' | 'onLoaded' | 'onLoadFailed' | 'onNavigation' | 'onResponseDone';

export interface Loads extends Pick<Page, LoadMembers> {
  moveWithin(url: string): void;
  finishResponse(url: string): void;
  /** Later loads end like this; null lets them succeed again. */
  failWith(code: number | null): void;
  failFrame(url: string, code: number): void;
  end(): void;
}

/** Documents that load at once, unless the test wants them to fail. */
export function createLoads(later: Later, onDocumentGone: () => void): Loads {
  const loaded = createListeners();
  const failed = createListeners<[LoadFailure]>();
  const navigations = createListeners<[Navigation]>();
  let url = '';
  let failure: number | null = null;
  let running: PromiseWithResolvers<void> | null = null;
  let onResponse: ((url: string) => void) | null = null;
  let hasEnded = false;

  const drop = () => running?.reject(new Error('the load was cancelled'));
  const finish = (load: PromiseWithResolvers<void>, address: string) => {
    const tellOf = (phase: Navigation['phase']) =>
      navigations.tell({ phase, leavesDocument: true, url: address });
    running = null;
    tellOf('started');
    if (failure !== null) {
      load.reject(new Error(`${address} could not be loaded (${failure})`));
      failed.tell({ isMainFrame: true, code: failure, url: address });
    } else {
      onDocumentGone();
      url = address;
      tellOf('committed');
      onResponse?.(address);
      load.resolve();
      loaded.tell();
    }
    tellOf('stopped');
  };

  return {
    get url() {
      return url;
    },
    load(address) {
      drop();
      const load = Promise.withResolvers<void>();
      if (hasEnded) load.reject(new Error('the page is gone'));
      else running = load;
      // The caller may not care, and hears of a failure as an event too.
      load.promise.catch(() => {});
      later(() => {
        if (running === load) finish(load, address);
      });
      return load.promise;
    },
    onLoaded: loaded.add,
    onLoadFailed: failed.add,
    onNavigation: navigations.add,
    onResponseDone: (fn) => void (onResponse = fn),
    moveWithin: (address) =>
      later(() => {
        url = address;
        navigations.tell({ phase: 'within-page', leavesDocument: false, url });
      }),
    finishResponse: (address) => later(() => onResponse?.(address)),
    failWith: (code) => void (failure = code),
    failFrame: (address, code) => later(() => failed.tell({ isMainFrame: false, code, url: address })),
    end() {
      hasEnded = true;
      drop();
      running = null;
      for (const listeners of [loaded, failed, navigations]) listeners.clear();
      onResponse = null;
    },
  };
}
