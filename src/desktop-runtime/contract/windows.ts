import type { Page, PageOptions } from './pages.ts';
import type { Picture } from './pictures.ts';
import type { Rect } from './values.ts';
import type { Stop } from '../../foundation/ports/listeners.ts';

export interface WindowOptions {
  title: string;
  icon?: string;
  background?: string;
  /** "plain" draws no frame of the system's around the page. */
  frame?: 'system' | 'plain';
  content: { width: number; height: number; x?: number; y?: number };
  minimum?: { width: number; height: number };
  isShown?: boolean;
  isOnTaskbar?: boolean;
  isResizable?: boolean;
  isMinimizable?: boolean;
  isAlwaysOnTop?: boolean;
  /** When it hides, the focus goes back to whichever window had it before, also to another program's. */
  borrowsFocus?: boolean;
  parent?: AppWindow;
  page: PageOptions;
}

export interface WindowState {
  isShown: boolean;
  isFocused: boolean;
  isMinimized: boolean;
  isMaximized: boolean;
  isFullScreen: boolean;
  content: Rect;
  outer: Rect;
  /** The outer bounds that the window returns to when it is neither maximized nor full screen. */
  normal: Rect;
}

export type WindowEvent =
  | 'shown'
  | 'hidden'
  | 'focused'
  | 'blurred'
  | 'minimized'
  | 'restored'
  | 'maximized'
  | 'unmaximized'
  | 'moved'
  | 'resized'
  | 'paint-ready'
  | 'closed';

/** The handle exists at once; commands wait in order until the system's window does. */
export interface AppWindow {
  page: Page;
  readonly isGone: boolean;
  readonly state: Readonly<WindowState>;
  show(options?: { activate: boolean }): void;
  hide(): void;
  focus(): void;
  minimize(): void;
  restore(): void;
  maximize(): void;
  unmaximize(): void;
  setFullScreen(on: boolean): void;
  setContent(bounds: Rect): void;
  /** Asks first; see `onCloseAsked`. */
  close(): void;
  /** Closes without asking. */
  destroy(): void;
  setTone(tone: { background?: string; titleBar?: string }): void;
  on(what: WindowEvent, fn: () => void): Stop;
  onCloseAsked(fn: (ask: { refuse(): void }) => void): Stop;
  picture(area?: Rect): Promise<Picture>;
  systemNumber(): number | null;
  floating?: {
    setLevel(level: 'floating' | 'screen-saver'): void;
    showOnAllWorkspaces(): void;
    passMouse(on: boolean, forwardMoves: boolean): void;
    setInputShape(shape: Rect[]): void;
  };
}

export interface Windows {
  open(options: WindowOptions): AppWindow;
  all(): AppWindow[];
  of(page: Page): AppWindow | null;
  onOpened(fn: (window: AppWindow) => void): Stop;
}
