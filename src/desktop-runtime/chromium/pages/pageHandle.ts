import { createListeners } from '../../../foundation/ports/listeners.ts';
import type { KeyInput, NavigationRequest, Page, PageInput, PageOptions } from '../../contract/pages.ts';
import { DevToolsError } from '../browser/devtools.ts';
import { later } from '../later.ts';
import type { LiveTarget } from './liveTarget.ts';
import { createLoads, type Loads } from './loads.ts';
import { createScripts, type Scripts } from './scripts.ts';
import { createSlot } from './slot.ts';

/** The runtime's own side of a page. */
export interface PageHandle {
  page: Page;
  options: PageOptions;
  loads: Loads;
  scripts: Scripts;
  readonly target: LiveTarget | null;
  /** The document itself, and no frame in it, has the keys. */
  hasFocus: boolean;
  attach(target: LiveTarget): void;
  /** The page's process has died, or the whole browser. A reload brings the page back. */
  lose(reason: GoneReason, what: 'process' | 'browser'): void;
  end(): void;
  allows(request: NavigationRequest): boolean;
  hear(input: PageInput): void;
  keeps(key: KeyInput): boolean;
}

export type GoneReason = Parameters<Parameters<Page['onProcessGone']>[0]>[0];

type PageState = 'well' | 'crashed' | 'without-browser' | 'gone';

export function createPageHandle(options: PageOptions, reopen: () => void): PageHandle {
  const target = createSlot<LiveTarget>();
  const loads = createLoads(target);
  const scripts = createScripts(target);
  const processGone = createListeners<[GoneReason]>();
  const judges = new Set<(request: NavigationRequest) => boolean>();
  const keyJudges = new Set<(key: KeyInput) => boolean>();
  const inputs = createListeners<[PageInput]>();
  const newWindows = createListeners<[string]>();
  let state: PageState = 'well';

  const bringBack = () => {
    const needsWindow = state === 'without-browser';
    if (state !== 'gone') state = 'well';
    if (needsWindow) reopen();
    return needsWindow;
  };

  const page: Page = {
    get url() {
      return loads.url;
    },
    get isGone() {
      return state === 'gone';
    },
    get hasCrashed() {
      return state === 'crashed' || state === 'without-browser';
    },
    zoom: 1,
    // What a frame shows isn't known here, so nobody can trust it.
    get focusedFrameUrl() {
      return handle.hasFocus ? loads.url : null;
    },
    async load(url) {
      if (state === 'gone') throw new DevToolsError('the page is gone');
      const done = loads.load(url);
      bringBack();
      return done;
    },
    reload() {
      if (state !== 'gone' && !bringBack()) loads.reload();
    },
    setZoom: () => later('Page.setZoom'),
    onLoaded: loads.onLoaded,
    onLoadFailed: loads.onLoadFailed,
    onProcessGone: processGone.add,
    onResponseDone: loads.onResponseDone,
    onNavigation: loads.onNavigation,
    judgeNavigation(fn) {
      judges.add(fn);
      return () => void judges.delete(fn);
    },
    judgeNewWindow: newWindows.add,
    judgeKey(fn) {
      keyJudges.add(fn);
      return () => void keyJudges.delete(fn);
    },
    onInput: inputs.add,
    sendPointerMove: () => later('Page.sendPointerMove'),
    run: scripts.run,
    addStyle: scripts.addStyle,
  };

  const handle: PageHandle = {
    page,
    options,
    hasFocus: false,
    loads,
    scripts,
    get target() {
      return target.value;
    },
    attach(live) {
      loads.attach(live);
      scripts.attach(live);
      // The window that the browser then opens is closed before it loads anything.
      live.session.on('Page.windowOpen', ({ url }) => newWindows.tell(url));
      target.fill(live);
    },
    lose(reason, what) {
      if (state === 'gone') return;
      state = what === 'browser' ? 'without-browser' : 'crashed';
      scripts.forget();
      if (what === 'browser') target.empty();
      processGone.tell(reason);
    },
    end() {
      if (state === 'gone') return;
      state = 'gone';
      const reason = new DevToolsError('the page is gone');
      target.shut(reason);
      scripts.end(reason);
      loads.end();
    },
    hear: inputs.tell,
    // Each judge hears of the key, whatever the others say.
    keeps: (key) => [...keyJudges].filter((judge) => judge(key)).length > 0,
    allows: (request) => [...judges].every((judge) => judge(request)),
  };
  return handle;
}
