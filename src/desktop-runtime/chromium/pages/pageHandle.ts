import { createListeners } from '../../../foundation/ports/listeners.ts';
import type { NavigationRequest, Page, PageOptions } from '../../contract/pages.ts';
import { DevToolsError } from '../browser/devtools.ts';
import { type ContentFrames, createContentFrames } from './contentFrames.ts';
import type { LiveTarget } from './liveTarget.ts';
import { createLoads, type Loads } from './loads.ts';
import { createScripts, type Scripts } from './scripts.ts';
import { createSlot } from './slot.ts';
import { createUserInput, type UserInput } from './userInput.ts';
import { createZoom, type Zoom } from './zoom.ts';
import { BLANK_PAGE } from '../schemes/addresses.ts';

/** The runtime's own side of a page. */
export interface PageHandle {
  page: Page;
  options: PageOptions;
  loads: Loads;
  scripts: Scripts;
  input: UserInput;
  zoom: Zoom;
  content: ContentFrames;
  readonly target: LiveTarget | null;
  attach(target: LiveTarget): void;
  /** The window has moved, or has another size, which a page may not notice by itself. */
  look(): void;
  /** The page's process has died, or the whole browser. A reload brings the page back. */
  lose(reason: GoneReason, what: 'process' | 'browser'): void;
  end(): void;
  allows(request: NavigationRequest): boolean;
}

export type GoneReason = Parameters<Parameters<Page['onProcessGone']>[0]>[0];

type PageState = 'well' | 'crashed' | 'without-browser' | 'gone';

export function createPageHandle(options: PageOptions, reopen: () => void): PageHandle {
  const target = createSlot<LiveTarget>();
  const loads = createLoads(target);
  const scripts = createScripts(target);
  const processGone = createListeners<[GoneReason]>();
  const judges = new Set<(request: NavigationRequest) => boolean>();
  const zoom = createZoom();
  const input = createUserInput(loads);
  const content = createContentFrames(input.watchInner);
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
    get zoom() {
      return zoom.factor;
    },
    get focusedFrameUrl() {
      return input.focusedFrameUrl;
    },
    async load(url) {
      if (state === 'gone') throw new DevToolsError('the page is gone');
      // A new window finds its first address by a redirect, and the browser follows none to `data:`.
      if (url.startsWith('data:')) await loads.load(BLANK_PAGE);
      const done = loads.load(url);
      bringBack();
      return done;
    },
    reload() {
      if (state !== 'gone' && !bringBack()) loads.reload();
    },
    setZoom: zoom.set,
    onLoaded: loads.onLoaded,
    onLoadFailed: loads.onLoadFailed,
    onProcessGone: processGone.add,
    onResponseDone: loads.onResponseDone,
    onNavigation: loads.onNavigation,
    judgeNavigation(fn) {
      judges.add(fn);
      return () => void judges.delete(fn);
    },
    judgeNewWindow: input.judgeNewWindow,
    judgeKey: input.judgeKey,
    onInput: input.onInput,
    sendPointerMove: ({ x, y }) =>
      target.value?.session.tell('Input.dispatchMouseEvent', { type: 'mouseMoved', x, y }),
    paste: () =>
      target.value?.session.tell('Input.dispatchKeyEvent', { type: 'rawKeyDown', commands: ['paste'] }),
    run: scripts.run,
    addStyle: scripts.addStyle,
    contentFrames: content.present,
    onContentLost: content.onLost,
  };

  return {
    page,
    options,
    loads,
    scripts,
    input,
    zoom,
    content,
    get target() {
      return target.value;
    },
    attach(live) {
      loads.attach(live);
      scripts.attach(live);
      input.attach(live);
      zoom.attach(live);
      content.attach(live);
      target.fill(live);
    },
    look() {
      if (scripts.bridge.value !== null) scripts.run('tambBridge.look()', 'bridge').catch(() => {});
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
    allows: (request) => [...judges].every((judge) => judge(request)),
  };
}
