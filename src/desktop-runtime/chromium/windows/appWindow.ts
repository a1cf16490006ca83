import { createEvents, createListeners } from '../../../foundation/ports/listeners.ts';
import { createTaskQueue } from '../../../foundation/tasks/taskQueue.ts';
import { createDelayPolicy } from '../../../foundation/timing/delay.ts';
import type { Rect } from '../../contract/values.ts';
import type { AppWindow, WindowEvent, WindowOptions, WindowState } from '../../contract/windows.ts';
import { DevToolsError, ignoreDevToolsError, type Session } from '../browser/devtools.ts';
import type { DesktopDisplay } from '../x11/desktopDisplay.ts';
import type { Entrance } from '../x11/entrance.ts';
import type { LiveTarget } from '../pages/liveTarget.ts';
import type { PageHandle } from '../pages/pageHandle.ts';
import { createSlot } from '../pages/slot.ts';
import { type BrowserWindow, findBrowserWindow, type WindowStateName } from './browserWindow.ts';
import { guardClose } from './closeGuard.ts';
import { createDesktopSide, type FindOnDesktop } from './desktopSide.ts';
import type { PageFacts } from './pageFacts.ts';
import { takePicture } from './takePicture.ts';
import { eventsBetween, readWindowState } from './windowState.ts';

export interface WindowHandle {
  window: AppWindow;
  page: PageHandle;
  icon: string | undefined;
  /** How the window shall come up. */
  entrance(): Omit<Entrance, 'instance'>;
  attach(target: LiveTarget, browser: Session, findOnDesktop: FindOnDesktop): void;
  hear(facts: PageFacts): void;
  /** The browser has died, and the window with it. It comes back with the page. */
  lose(): void;
  /** The window is gone for good. */
  end(): void;
}

/** By then a window manager has done what it does with a new window. */
const coming = createDelayPolicy({ name: 'tamb-window-coming', delayMs: 1000 });
/** The click follows the focus that it brings. */
const clicking = createDelayPolicy({ name: 'tamb-window-clicking', delayMs: 100 });

export function createAppWindow(
  options: WindowOptions,
  page: PageHandle,
  { desktop: display, forget }: { desktop: Pick<DesktopDisplay, 'focus' | 'canFloat'>; forget(): void },
): WindowHandle {
  const live = createSlot<BrowserWindow>();
  const events = createEvents<WindowEvent>();
  const closeAsks = createListeners<[{ refuse(): void }]>();
  const { x = 0, y = 0, width, height } = options.content;
  const content: Rect = { x, y, width, height };
  let state: WindowState = {
    isShown: false,
    isFocused: false,
    isMinimized: false,
    isMaximized: false,
    isFullScreen: false,
    content,
    outer: content,
    normal: content,
  };
  /** The browser has no hidden windows, so such a one is minimized. */
  let isHidden = options.isShown === false;
  let wasSeen = false;
  let isPlaced = false;
  let isLost = false;
  let facts: PageFacts | null = null;
  const commands = createTaskQueue();
  const desktop = createDesktopSide({ options, desktop: display, onPlaced: page.look });

  const refresh = async (window: BrowserWindow) => {
    const present = await window.state();
    const before = state;
    // The page tells of its new place only after it has been drawn there.
    if (facts && present === 'normal' && (before.isMaximized || before.isFullScreen))
      facts = { ...facts, content: before.normal, outer: before.normal };
    state = readWindowState(before, present, facts, isHidden);
    for (const event of eventsBetween(before, state)) events.tell(event);
  };
  /** Commands wait for the window, and for each other. */
  const command = (run: (window: BrowserWindow) => Promise<void>) => {
    void commands
      .run(async () => {
        const window = await live.whenFilled();
        await run(window);
        await refresh(window);
      })
      .catch(ignoreDevToolsError);
  };
  const setState = (wanted: WindowStateName) => command((window) => window.setState(wanted));
  /** After a crash of the browser, the window comes back where it was. */
  const place = async (window: BrowserWindow) => {
    isPlaced = true;
    await window.place(wasSeen ? state.normal : options.content);
  };
  const bringBack = () =>
    command(async (window) => {
      const { isFullScreen, isMaximized } = state;
      if ((await window.state()) === 'minimized')
        await window.setState(isFullScreen ? 'fullscreen' : isMaximized ? 'maximized' : 'normal');
      if (!isPlaced) await place(window);
      isHidden = false;
    });
  const activate = () =>
    command(async (window) => {
      await window.activate();
      if (options.borrowsFocus) await desktop.takeFocus();
    });
  /** Window managers give the focus to whatever comes into sight. Who clicks there gives it, too, and means it. */
  const refuseFocus = () => {
    let isWanted = false;
    const stops = [
      page.page.onInput(() => (isWanted = true)),
      events.on('focused', () =>
        clicking.arm(() => {
          if (!isWanted) command(desktop.returnFocus);
        }),
      ),
    ];
    command(async () => void coming.arm(() => stops.forEach((stop) => stop())));
  };
  const destroy = () => (isLost ? forget() : command((window) => window.close()));
  const mayClose = () => {
    let isRefused = false;
    closeAsks.tell({ refuse: () => (isRefused = true) });
    return !isRefused;
  };

  const window: AppWindow = {
    page: page.page,
    get isGone() {
      return page.page.isGone;
    },
    get state() {
      return state;
    },
    show(how) {
      const takesFocus = how?.activate !== false;
      if (options.borrowsFocus || !takesFocus) command(desktop.noteLender);
      bringBack();
      if (takesFocus) activate();
      else refuseFocus();
    },
    hide: () =>
      command(async (present) => {
        isHidden = true;
        if (options.borrowsFocus) await desktop.returnFocus();
        await present.setState('minimized');
      }),
    focus: activate,
    minimize: () => setState('minimized'),
    restore: bringBack,
    maximize: () => setState('maximized'),
    unmaximize: () =>
      command(async (present) => {
        if (state.isMaximized) await present.setState('normal');
      }),
    setFullScreen: (isOn) =>
      command(async (present) => {
        if (isOn !== state.isFullScreen) await present.setState(isOn ? 'fullscreen' : 'normal');
      }),
    setContent(bounds) {
      if (options.borrowsFocus) command(desktop.noteLender);
      command(async (present) => {
        // The browser moves only what is in sight, which would be seen to jump. And it is slower than a hand that drags.
        const isDragged = options.frame === 'plain' && !options.borrowsFocus;
        const isMoved = (isHidden || isDragged) && (await desktop.place(bounds));
        if (!isMoved) await present.place(bounds);
        isPlaced = true;
      });
    },
    close() {
      if (mayClose()) destroy();
    },
    destroy,
    setTone: ({ background }) =>
      command(async (present) => {
        if (background) present.paint(background);
      }),
    on: events.on,
    onCloseAsked: closeAsks.add,
    async picture(area) {
      const { target } = await live.whenFilled();
      return takePicture(target.session, area);
    },
    systemNumber: () => desktop.number,
    ...(display.canFloat && { floating: desktop.floating }),
  };
  page.page.onLoaded(() => events.tell('paint-ready'));
  // The browser gives a new window the focus before anything is known of it.
  if (options.borrowsFocus && !isHidden) desktop.noteLender().catch(() => {});

  const open = async (target: LiveTarget, browser: Session, findOnDesktop: FindOnDesktop) => {
    const opened = await findBrowserWindow(browser, target);
    void desktop.join(findOnDesktop);
    if (options.background) opened.paint(options.background);
    // To be placed, a window has to be in sight, where it would take the focus. A hidden one waits until it is shown.
    isPlaced = !isHidden;
    if (isPlaced) await place(opened);
    if (state.isMaximized) await opened.setState('maximized');
    if (isHidden) await opened.setState('minimized');
    // Nobody clicked on anything that the window manager knows of, so it may leave the window behind others.
    else await opened.activate();
    await refresh(opened);
    live.fill(opened);
  };

  return {
    window,
    page,
    icon: options.icon,
    entrance: () => ({
      isHidden,
      hasFrame: options.frame !== 'plain',
      whenOpen: live.whenFilled().catch(() => {}),
    }),
    attach(target, browser, findOnDesktop) {
      isLost = false;
      guardClose(target, mayClose);
      open(target, browser, findOnDesktop).catch(ignoreDevToolsError);
    },
    hear(next) {
      // The user can bring back even a hidden window.
      if (facts && !facts.isVisible && next.isVisible) isHidden = false;
      wasSeen ||= next.isVisible;
      facts = { ...next, content: { ...next.content, ...page.zoom.see(next) } };
      page.input.hearFocus(next.isFocused);
      if (live.value) refresh(live.value).catch(ignoreDevToolsError);
    },
    lose() {
      isLost = true;
      live.empty();
      page.lose('crashed', 'browser');
    },
    end() {
      live.shut(new DevToolsError('the window is gone'));
      page.end();
      events.tell('closed');
      events.clear();
    },
  };
}
