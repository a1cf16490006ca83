import { createEvents, createListeners } from '../../foundation/ports/listeners.ts';
import { eventsBetween } from '../chromium/windows/windowState.ts';
import type { Page } from '../contract/pages.ts';
import type { Pictures } from '../contract/pictures.ts';
import type { Display } from '../contract/system.ts';
import type { Rect } from '../contract/values.ts';
import type { AppWindow, WindowEvent, WindowOptions, WindowState } from '../contract/windows.ts';
import type { Later } from './turns.ts';

/** How a window looks to the user, as far as its state doesn't tell. */
export interface WindowLook {
  readonly options: WindowOptions;
  background?: string;
  titleBar?: string;
  level?: 'floating' | 'screen-saver';
  isOnAllWorkspaces?: boolean;
  letsMouseThrough?: boolean;
  inputShape?: Rect[];
}

export interface WindowHandle {
  window: AppWindow;
  look: WindowLook;
  change(next: Partial<WindowState>): void;
  end(): void;
}

export interface AppWindowParts {
  options: WindowOptions;
  page: Page;
  number: number;
  canFloat: boolean;
  later: Later;
  display(): Display;
  pictures: Pictures;
  takeFocus(): void;
  forget(): void;
}

const TITLE_BAR_HEIGHT = 28;

export function createAppWindow(parts: AppWindowParts): WindowHandle {
  const { options, page, number, canFloat, later, display, pictures, takeFocus, forget } = parts;
  const events = createEvents<WindowEvent>();
  const closeAsks = createListeners<[{ refuse(): void }]>();
  const look: WindowLook = { options, background: options.background };
  const barHeight = options.frame === 'plain' ? 0 : TITLE_BAR_HEIGHT;
  const within = ({ x, y, width, height }: Rect): Rect => ({
    x,
    y: y + barHeight,
    width,
    height: height - barHeight,
  });
  const around = ({ x, y, width, height }: Rect): Rect => ({
    x,
    y: y - barHeight,
    width,
    height: height + barHeight,
  });
  const { workArea } = display();
  const content = { x: workArea.x, y: workArea.y + barHeight, ...options.content };
  let state: WindowState = {
    isShown: false,
    isFocused: false,
    isMinimized: false,
    isMaximized: false,
    isFullScreen: false,
    content,
    outer: around(content),
    normal: around(content),
  };

  const change = (next: Partial<WindowState>) => {
    const before = state;
    state = { ...state, ...next };
    for (const event of eventsBetween(before, state)) events.tell(event);
  };
  const command = (run: () => void) =>
    later(() => {
      if (!page.isGone) run();
    });
  const fill = (outer: Rect, next: Partial<WindowState>) =>
    change({ ...next, outer, content: within(outer) });
  const returnToNormal = () => fill(state.normal, { isMaximized: false, isFullScreen: false });
  const destroy = () => command(forget);

  const window: AppWindow = {
    page,
    get isGone() {
      return page.isGone;
    },
    get state() {
      return state;
    },
    show: (how) =>
      command(() => {
        change({ isShown: true, isMinimized: false });
        if (how?.activate !== false) takeFocus();
      }),
    hide: () => command(() => change({ isShown: false, isFocused: false })),
    focus: () => command(() => state.isShown && !state.isMinimized && takeFocus()),
    minimize: () => command(() => change({ isMinimized: true, isFocused: false })),
    restore: () => command(() => change({ isMinimized: false })),
    maximize: () => command(() => fill(display().workArea, { isMaximized: true, isFullScreen: false })),
    unmaximize: () => command(() => state.isMaximized && returnToNormal()),
    setFullScreen: (on) =>
      command(() => {
        const { area } = display();
        if (on) change({ isFullScreen: true, outer: area, content: area });
        else if (state.isFullScreen) returnToNormal();
      }),
    setContent: (next) =>
      command(() => {
        const outer = around(next);
        change({ isMaximized: false, isFullScreen: false, content: next, outer, normal: outer });
      }),
    close() {
      let isRefused = false;
      closeAsks.tell({ refuse: () => (isRefused = true) });
      if (!isRefused) destroy();
    },
    destroy,
    setTone: (tone) => void Object.assign(look, tone),
    on: events.on,
    onCloseAsked: closeAsks.add,
    async picture(area = state.content) {
      const { width, height } = area;
      return pictures.fromPixels([{ width, height, scale: 1, bytes: new Uint8Array(width * height * 4) }]);
    },
    systemNumber: () => (canFloat ? number : null),
  };
  if (canFloat)
    window.floating = {
      setLevel: (level) => void (look.level = level),
      showOnAllWorkspaces: () => void (look.isOnAllWorkspaces = true),
      passMouse: (on) => void (look.letsMouseThrough = on),
      setInputShape: (shape) => void (look.inputShape = shape),
    };

  const stop = page.onLoaded(() => {
    stop();
    events.tell('paint-ready');
  });
  if (options.isShown !== false) window.show();

  return {
    window,
    look,
    change,
    end() {
      events.tell('closed');
      events.clear();
      closeAsks.clear();
    },
  };
}
