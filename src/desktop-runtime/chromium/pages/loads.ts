import { createListeners } from '../../../foundation/ports/listeners.ts';
import type { LoadFailure, Navigation, Page } from '../../contract/pages.ts';
import { ignoreDevToolsError } from '../browser/devtools.ts';
import type { LiveTarget } from './liveTarget.ts';
import { NET_ERRORS } from './netErrors.ts';
import type { Slot } from './slot.ts';

type LoadMembers = 'url' | 'load' | 'onLoaded' | 'onLoadFailed' | 'onNavigation' | 'onResponseDone';

export interface Loads extends Pick<Page, LoadMembers> {
  reload(): void;
  /** The host's own loads need no judge. */
  isStartedByHost(url: string): boolean;
  attach(target: LiveTarget): void;
  /** The address for a new target of the page, as soon as there is one. */
  firstUrl(): Promise<string>;
  /** The host has given a whole answer to the page. */
  noteAnswered(url: string): void;
  /** The request road saw a document fail. */
  fail(failure: LoadFailure): void;
  end(): void;
}

interface RunningLoad {
  url: string;
  /** Whether the new document has replaced the old one. Until then, a finished load is the old one's. */
  hasCommitted: boolean;
  done: PromiseWithResolvers<void>;
}

/** The browser's window opens at an address of its own, and asks there where to go. */
type FirstUrl = { kind: 'not-asked' } | { kind: 'asked'; answer(url: string): void } | { kind: 'answered' };

export function createLoads(target: Slot<LiveTarget>): Loads {
  const loaded = createListeners();
  const failed = createListeners<[LoadFailure]>();
  const navigations = createListeners<[Navigation]>();
  let first: FirstUrl = { kind: 'not-asked' };
  let wanted: string | null = null;
  let startedByHost: string | null = null;
  let url = '';
  let running: RunningLoad | null = null;
  let onResponse: ((url: string) => void) | null = null;

  const settle = (failure: LoadFailure | null) => {
    const load = running;
    running = null;
    if (failure) load?.done.reject(new Error(`${load.url} could not be loaded (${failure.code})`));
    else load?.done.resolve();
  };

  const navigate = async (load: RunningLoad) => {
    const { session } = await target.whenFilled();
    if (running !== load) return;
    startedByHost = load.url;
    const { loaderId, errorText } = await session.send('Page.navigate', { url: load.url });
    // A move within the document loads nothing.
    if (running === load && !loaderId && !errorText) settle(null);
  };

  return {
    get url() {
      return url;
    },
    async load(next) {
      settle({ isMainFrame: true, code: NET_ERRORS.Aborted, url: next });
      const load = { url: next, hasCommitted: false, done: Promise.withResolvers<void>() };
      running = load;
      // The caller may not care, and hears of a failure as an event too.
      load.done.promise.catch(() => {});
      wanted = next;
      if (first.kind === 'asked') first.answer(next);
      else if (first.kind === 'answered') navigate(load).catch(ignoreDevToolsError);
      return load.done.promise;
    },
    reload() {
      startedByHost = url;
      target.value?.session.tell('Page.reload');
    },
    isStartedByHost: (asked) => startedByHost !== null && documentOf(startedByHost) === documentOf(asked),
    onLoaded: loaded.add,
    onLoadFailed: failed.add,
    onNavigation: navigations.add,
    onResponseDone: (fn) => void (onResponse = fn),
    noteAnswered: (answered) => onResponse?.(answered),
    firstUrl: () =>
      new Promise((resolve) => {
        const answer = (address: string) => {
          first = { kind: 'answered' };
          startedByHost = address;
          resolve(address);
        };
        first = { kind: 'asked', answer };
        if (wanted !== null) answer(wanted);
      }),
    attach(live) {
      const { session, id } = live;
      first = { kind: 'not-asked' };
      const tellOf = (phase: Navigation['phase'], leavesDocument: boolean, at: string) =>
        navigations.tell({ phase, leavesDocument, url: at });
      session.on('Page.frameStartedNavigating', (event) => {
        if (event.frameId === id) tellOf('started', !/samedocument/i.test(event.navigationType), event.url);
      });
      session.on('Page.frameNavigated', ({ frame }) => {
        if (frame.id !== id) return;
        url = frame.unreachableUrl ?? frame.url + (frame.urlFragment ?? '');
        wanted = url;
        startedByHost = null;
        if (running) running.hasCommitted = true;
        tellOf('committed', true, url);
      });
      session.on('Page.navigatedWithinDocument', (event) => {
        if (event.frameId !== id) return;
        url = event.url;
        tellOf('within-page', false, url);
      });
      session.on('Page.loadEventFired', () => {
        if (running?.hasCommitted) settle(null);
        loaded.tell();
      });
      session.on('Page.frameStoppedLoading', ({ frameId }) => {
        if (frameId === id) tellOf('stopped', true, url);
      });
    },
    fail(failure) {
      if (failure.isMainFrame) settle(failure);
      failed.tell(failure);
    },
    end() {
      settle({ isMainFrame: true, code: NET_ERRORS.Aborted, url });
    },
  };
}

/** Requests come without the part after the "#". */
function documentOf(url: string): string {
  const parsed = URL.parse(url);
  if (!parsed) return url;
  parsed.hash = '';
  return parsed.href;
}
