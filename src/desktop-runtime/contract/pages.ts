import type { ContentFrame, ContentLoss } from './contentFrames.ts';
import type { Point } from './values.ts';
import type { Stop } from '../../foundation/ports/listeners.ts';
import type { Value } from '../../foundation/ports/value.ts';

export interface PageOptions {
  /** A classic script that runs in a world of its own, before any script of the page. */
  bridge?: string;
  /** A classic script that runs in the page's own world, before any script of the page. */
  script?: string;
  /** Switches for the bridge, such as `--tamb-role=quick-chat`. */
  args?: readonly string[];
  mayEmbedGuests?: boolean;
}

export interface KeyInput {
  phase: 'down' | 'up';
  key: string;
  code: string;
  isRepeat: boolean;
  control: boolean;
  meta: boolean;
  alt: boolean;
  shift: boolean;
}

export type PageInput =
  | { kind: 'key'; key: KeyInput }
  | { kind: 'pointer'; phase: 'down' | 'up'; button: number; at: Point }
  /** By the user's wheel or finger. */
  | { kind: 'scroll'; phase: 'began' | 'ended' }
  /** The user has asked for the menu on words that are selected in the frame with this address, at a point there. */
  | { kind: 'frame-menu'; url: string; at: Point; words: string };

export interface LoadFailure {
  isMainFrame: boolean;
  /** A network error number of the browser. −3 is an aborted load, which is no failure of the page. */
  code: number;
  url: string;
}

export interface Navigation {
  phase: 'started' | 'committed' | 'within-page' | 'stopped';
  /** False for moves within the same document, such as a changed "#". */
  leavesDocument: boolean;
  url: string;
}

export interface NavigationRequest {
  url: string;
  frameUrl: string;
  isMainFrame: boolean;
  isRedirect: boolean;
}

export interface Page {
  readonly url: string;
  readonly isGone: boolean;
  readonly hasCrashed: boolean;
  readonly zoom: number;
  readonly focusedFrameUrl: string | null;
  /** Rejects when the main frame can't be loaded. */
  load(url: string): Promise<void>;
  reload(): void;
  setZoom(factor: number): void;
  onLoaded(fn: () => void): Stop;
  onLoadFailed(fn: (failure: LoadFailure) => void): Stop;
  onProcessGone(fn: (reason: 'clean-exit' | 'crashed' | 'killed') => void): Stop;
  /** One listener, for every answer that the page has got from the host; null removes it. */
  onResponseDone(fn: ((url: string) => void) | null): void;
  onNavigation(fn: (navigation: Navigation) => void): Stop;
  /** Judged before the navigation proceeds; any false cancels it and leaves the page as it was. */
  judgeNavigation(fn: (request: NavigationRequest) => boolean): Stop;
  /** New windows are always denied; the listener decides where their address goes. */
  judgeNewWindow(fn: (url: string) => void): Stop;
  /** True keeps the key from the page. */
  judgeKey(fn: (key: KeyInput) => boolean): Stop;
  onInput(fn: (input: PageInput) => void): Stop;
  sendPointerMove(at: Point, screen: Point): void;
  /** Pastes into what has the focus, as the user does by the key. */
  paste(): void;
  /** The answer may come much later; closing the page rejects it. */
  run<T extends Value>(script: string, where: 'bridge' | 'page'): Promise<T>;
  addStyle(css: string): Promise<void>;
  contentFrames(): ContentFrame[];
  onContentLost(fn: (loss: ContentLoss) => void): Stop;
  tools?: { readonly isOpen: boolean; open(): void; close(): void };
}
