import { createListeners } from '../../foundation/ports/listeners.ts';
import { copyValue } from '../../foundation/ports/crossingValue.ts';
import type { ContentFrame, ContentLoss } from '../contract/contentFrames.ts';
import type { KeyInput, NavigationRequest, Page, PageInput, PageOptions } from '../contract/pages.ts';
import type { Value } from '../../foundation/ports/value.ts';
import { createLoads, type Loads } from './loads.ts';
import type { Later } from './turns.ts';

type ScriptAnswer = (script: string, where: 'bridge' | 'page') => Value | Promise<Value>;

/** What happens to a page, and what the user does in it. */
export interface PageActs extends Pick<Loads, 'moveWithin' | 'finishResponse' | 'failWith' | 'failFrame'> {
  /** A link or a script leads elsewhere. False when the host refuses. */
  follow(url: string, how?: Partial<NavigationRequest>): boolean;
  openWindow(url: string): void;
  /** True when the host keeps the key from the page. */
  press(key: Partial<KeyInput>): boolean;
  input(input: PageInput): void;
  focusFrame(url: string | null): void;
  /** From now on the page has these frames with content that isn't ours. */
  holdContent(frames: ContentFrame[]): void;
  loseContent(loss: ContentLoss): void;
  crash(reason?: 'clean-exit' | 'crashed' | 'killed'): void;
  /** Plays the scripts that the host runs in the page. */
  answerScripts(answer: ScriptAnswer): void;
}

export interface PageDouble {
  page: Page;
  options: PageOptions;
  acts: PageActs;
  end(): void;
}

const noKey: KeyInput = {
  phase: 'down',
  key: '',
  code: '',
  isRepeat: false,
  control: false,
  meta: false,
  alt: false,
  shift: false,
};

export interface PageParts {
  options: PageOptions;
  later: Later;
  hasTools: boolean;
  /** Called when the page's document goes, and with it its scripts and guests. */
  onDocumentGone(): void;
}

export function createPage({ options, later, hasTools, onDocumentGone }: PageParts): PageDouble {
  const loads = createLoads(later, onDocumentGone);
  const processGone = createListeners<['clean-exit' | 'crashed' | 'killed']>();
  const newWindows = createListeners<[string]>();
  const contentLosses = createListeners<[ContentLoss]>();
  const inputs = createListeners<[PageInput]>();
  const navigationJudges = new Set<(request: NavigationRequest) => boolean>();
  const keyJudges = new Set<(key: KeyInput) => boolean>();
  const gone = Promise.withResolvers<never>();
  gone.promise.catch(() => {});
  let state: 'well' | 'crashed' | 'gone' = 'well';
  let zoom = 1;
  let focusedFrameUrl: string | null = null;
  let contentFrames: ContentFrame[] = [];
  let answer: ScriptAnswer = () => undefined;

  const judge = <T>(judges: Set<(asked: T) => boolean>, fn: (asked: T) => boolean) => {
    judges.add(fn);
    return () => void judges.delete(fn);
  };
  const load = (url: string) => {
    if (state === 'crashed') state = 'well';
    return loads.load(url);
  };

  const page: Page = {
    get url() {
      return loads.url;
    },
    get isGone() {
      return state === 'gone';
    },
    get hasCrashed() {
      return state === 'crashed';
    },
    get zoom() {
      return zoom;
    },
    get focusedFrameUrl() {
      return focusedFrameUrl;
    },
    load,
    reload: () => void load(loads.url),
    setZoom: (factor) => void (zoom = factor),
    onLoaded: loads.onLoaded,
    onLoadFailed: loads.onLoadFailed,
    onProcessGone: processGone.add,
    onResponseDone: loads.onResponseDone,
    onNavigation: loads.onNavigation,
    judgeNavigation: (fn) => judge(navigationJudges, fn),
    judgeNewWindow: newWindows.add,
    judgeKey: (fn) => judge(keyJudges, fn),
    onInput: inputs.add,
    sendPointerMove: () => {},
    paste: () => {},
    run: async <T extends Value>(script: string, where: 'bridge' | 'page') =>
      copyValue(await Promise.race([gone.promise, answer(script, where)])) as T,
    addStyle: async () => {},
    contentFrames: () => contentFrames,
    onContentLost: contentLosses.add,
  };
  if (hasTools) {
    let isOpen = false;
    page.tools = {
      get isOpen() {
        return isOpen;
      },
      open: () => void (isOpen = true),
      close: () => void (isOpen = false),
    };
  }

  return {
    page,
    options,
    acts: {
      moveWithin: loads.moveWithin,
      finishResponse: loads.finishResponse,
      failWith: loads.failWith,
      failFrame: loads.failFrame,
      follow(url, how = {}) {
        const request = { url, frameUrl: loads.url, isMainFrame: true, isRedirect: false, ...how };
        const isAllowed = [...navigationJudges].every((allows) => allows(request));
        if (isAllowed && request.isMainFrame) void load(url);
        return isAllowed;
      },
      openWindow: (url) => newWindows.tell(url),
      press(given) {
        const key = { ...noKey, ...given };
        inputs.tell({ kind: 'key', key });
        // Each judge sees the key, whatever the others say.
        return [...keyJudges].map((withholds) => withholds(key)).includes(true);
      },
      input: (input) => inputs.tell(input),
      focusFrame: (url) => void (focusedFrameUrl = url),
      holdContent: (frames) => void (contentFrames = frames),
      loseContent: contentLosses.tell,
      crash: (reason = 'crashed') =>
        later(() => {
          if (state !== 'well') return;
          if (reason !== 'clean-exit') state = 'crashed';
          onDocumentGone();
          processGone.tell(reason);
        }),
      answerScripts: (next) => void (answer = next),
    },
    end() {
      state = 'gone';
      onDocumentGone();
      gone.reject(new Error('the page is gone'));
      loads.end();
      for (const listeners of [processGone, newWindows, contentLosses, inputs]) listeners.clear();
      navigationJudges.clear();
      keyJudges.clear();
    },
  };
}
