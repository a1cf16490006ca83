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

/** By then a window manager has done what it does with a window that comes into sight. */
const coming = createDelayPolicy({ name: 'tamb-window-coming', delayMs: 1000 });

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
  /** The browser can't hide a window, so it is minimized instead. */
  let isHidden = options.isShown === false;
  /** The browser brings a minimized window forward to ask whether it may close. */
  let comesToAsk = false;
  /** Where the window shall stand once it is in sight; null when the browser has put it there. */
  let due: Partial<Rect> | null = options.content;
  let isLost = false;
  /**
   * Once a page's process has died, the browser gives the keys to nobody, though the window has the focus. With Openbox,
   * the same happens as a minimized window comes back.
   */
  let keys: 'held' | 'lost' | 'due' = 'held';
  let hasDesktopFocus = false;
  let facts: PageFacts | null = null;
  const commands = createTaskQueue();
  const desktop = createDesktopSide({
    options,
    desktop: display,
    onPlaced: page.look,
    onFocused(isOn) {
      hasDesktopFocus = isOn;
      if (!isOn || keys !== 'due') return;
      command(async (present) => {
        // If the focus is elsewhere, the user has gone on to another program, and would be called back from there.
        if (hasDesktopFocus) await giveKeysBack(present);
      });
    },
  });

  const refresh = async (window: BrowserWindow) => {
    const present = await window.state();
    const before = state;
    // The page tells of its new place only after it has been drawn there.
    if (facts && present === 'normal' && (before.isMaximized || before.isFullScreen))
      facts = { ...facts, content: before.normal, outer: before.normal };
    state = readWindowState(before, present, facts, isHidden);
    if (state.isMinimized && keys === 'held') keys = 'due';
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
  const minimizeAway = async (window: BrowserWindow) => {
    await window.setState('minimized');
    await desktop.putAway();
  };
  const placeWhenDue = async (window: BrowserWindow) => {
    if (due) await window.place(due);
    due = null;
  };
  const bringBack = () =>
    command(async (window) => {
      const { isFullScreen, isMaximized } = state;
      comesToAsk = false;
      const isAway = (await window.state()) === 'minimized';
      // The browser moves only what is in sight, and then the user would see it jump.
      if (isHidden && due?.x !== undefined) await desktop.place({ ...content, ...due });
      await placeWhenDue(window);
      if (isHidden) await desktop.comeBack();
      if (isAway) await window.setState(isFullScreen ? 'fullscreen' : isMaximized ? 'maximized' : 'normal');
      isHidden = false;
    });
  const activate = () =>
    command(async (window) => {
      await window.activate();
      if (options.borrowsFocus) await desktop.takeFocus();
    });
  const giveKeysBack = async (window: BrowserWindow) => {
    keys = 'held';
    await window.activate();
  };
  /** Window managers give the focus to whatever comes into sight, unless it takes none. */
  const comeUnfocused = () => {
    command(() => desktop.refuseFocus(true));
    bringBack();
    command(async () => void coming.arm(() => command(() => desktop.refuseFocus(false))));
  };
  const destroy = () => (isLost ? forget() : command((window) => window.close()));
  const isAway = () => isHidden || state.isMinimized;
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
      if (how?.activate === false) return comeUnfocused();
      if (options.borrowsFocus) command(desktop.noteLender);
      bringBack();
      activate();
    },
    hide: () =>
      command(async (present) => {
        isHidden = true;
        if (options.borrowsFocus) await desktop.returnFocus();
        await minimizeAway(present);
      }),
    focus: activate,
    minimize: () => setState('minimized'),
    restore: bringBack,
    maximize: () =>
      command(async (present) => {
        // A hidden window is maximized when it comes back.
        if (isHidden) state = { ...state, isMaximized: true };
        else await present.setState('maximized');
      }),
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
        if (isHidden) {
          due = bounds;
          return;
        }
        // The browser moves a window more slowly than a hand drags it.
        const isDragged = options.frame === 'plain' && !options.borrowsFocus;
        const isMoved = isDragged && (await desktop.place(bounds));
        if (!isMoved) await present.place(bounds);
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
  page.page.onProcessGone(() => {
    keys = 'lost';
  });
  page.page.onNavigation(({ phase }) => {
    if (phase !== 'committed' || keys !== 'lost') return;
    keys = 'due';
    // If the focus is elsewhere, the user is at another program by now.
    command(async (present) => {
      if (await desktop.hasFocus()) await giveKeysBack(present);
    });
  });
  // The browser gives a new window the focus before anything is known of it.
  if (options.borrowsFocus && !isHidden) desktop.noteLender().catch(() => {});

  const open = async (target: LiveTarget, browser: Session, findOnDesktop: FindOnDesktop) => {
    const opened = await findBrowserWindow(browser, target);
    // A window may close at any moment.
    const joined = desktop.join(findOnDesktop).catch(() => {});
    if (options.background) opened.paint(options.background);
    // To be placed, a window has to be in sight, where it would take the focus. A hidden one waits until it is shown.
    if (!isHidden) await placeWhenDue(opened);
    if (state.isMaximized && !isHidden) await opened.setState('maximized');
    if (isHidden) {
      await opened.setState('minimized');
      // While the window is out of sight, it is the desktop that places it.
      await joined;
      if ((await opened.state()) !== 'minimized') {
        // The window opens as one that takes no input, and KWin minimizes none of those.
        await desktop.refuseFocus(false);
        await opened.setState('minimized');
      }
      await desktop.putAway();
    }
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
      guardClose(target, {
        isAway,
        mayClose() {
          comesToAsk = isAway();
          return mayClose();
        },
      });
      open(target, browser, findOnDesktop).catch(ignoreDevToolsError);
    },
    hear(next) {
      // The user can bring back even a hidden window. While it opens, it may be in sight for a moment by itself.
      if (live.value && facts && !facts.isVisible && next.isVisible) {
        if (isHidden && comesToAsk) command(minimizeAway);
        else if (isHidden) {
          isHidden = false;
          command(() => desktop.comeBack());
        }
        comesToAsk = false;
      }
      facts = { ...next, content: { ...next.content, ...page.zoom.see(next) } };
      page.input.hearFocus(next.isFocused);
      if (live.value) refresh(live.value).catch(ignoreDevToolsError);
    },
    lose() {
      isLost = true;
      // It comes back where it was.
      due ??= state.normal;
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
