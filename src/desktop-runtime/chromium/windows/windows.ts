import { createListeners, type Stop } from '../../../foundation/ports/listeners.ts';
import { createDeadlinePolicy } from '../../../foundation/timing/deadline.ts';
import type { Page } from '../../contract/pages.ts';
import type { AppWindow, Windows } from '../../contract/windows.ts';
import type { BrowserKeeper } from '../browser/browserKeeper.ts';
import type { Session } from '../browser/devtools.ts';
import type { TargetOpener } from '../browser/openTarget.ts';
import type { LiveTarget } from '../pages/liveTarget.ts';
import { NET_ERRORS } from '../pages/netErrors.ts';
import { createPageHandle, type PageHandle } from '../pages/pageHandle.ts';
import { windowAddress, windowInstance } from '../schemes/addresses.ts';
import type { DesktopDisplay } from '../x11/desktopDisplay.ts';
import type { SystemWindow } from '../x11/systemWindow.ts';
import { keepAddressOffTitle } from '../x11/windowTitle.ts';
import { createAppWindow, type WindowHandle } from './appWindow.ts';

export interface OpenWindows extends Windows {
  handleOf(page: Page): WindowHandle | undefined;
  pages(): PageHandle[];
  /** Who waits for the browser's window at this address. */
  ownerOf(url: string): ((target: LiveTarget, browser: Session) => void) | null;
  /** The browser has died; the windows come back one by one, as their pages are reloaded. */
  loseAll(): void;
  /** Closes all windows without asking their pages. */
  closeAll(): Promise<void>;
  onLastClosed(fn: () => void): Stop;
}

export interface WindowsParts {
  keeper: BrowserKeeper;
  opener: TargetOpener;
  desktop: Pick<DesktopDisplay, 'find' | 'focus' | 'canFloat' | 'prepareEntrance'>;
  wearAppIcon(window: SystemWindow): void;
  /** The browser has a network process, which may die alone. Without one, a first document is merely slow. */
  mayLoseRequests(): boolean;
  /** Called in the same turn in which the window is opened. */
  onMade(page: PageHandle): void;
  /** Prepares the page before its first script runs. */
  prepare(page: PageHandle, target: LiveTarget): void;
  onGone(page: PageHandle): void;
}

/** Far longer than a busy machine needs, and shorter than a person waits. */
const opening = createDeadlinePolicy({ name: 'tamb-window-opening', timeoutMs: 20_000 });

const arriving = createDeadlinePolicy({ name: 'tamb-first-document', timeoutMs: 5000 });

/** A request that was under way while the browser's network process died gets neither an answer nor a failure. */
function askAgainWhenLost({ session }: LiveTarget, url: string): void {
  const arrived = Promise.withResolvers<void>();
  session.on('Page.loadEventFired', () => arrived.resolve());
  session.onEnded(arrived.resolve);
  arriving.run(() => arrived.promise).catch(() => session.tell('Page.navigate', { url }));
}

export function createWindows(parts: WindowsParts): OpenWindows {
  const { keeper, opener, desktop, onMade, prepare, onGone } = parts;
  const open = new Map<Page, WindowHandle>();
  const awaited = new Map<string, (target: LiveTarget, browser: Session) => void>();
  const opened = createListeners<[AppWindow]>();
  const lastClosed = createListeners();
  /** A window whose browser died while it was opening is opened once more. */
  const attempts = new Map<WindowHandle, string>();
  let lastNumber = 0;

  const forget = (window: WindowHandle) => {
    if (!open.delete(window.page.page)) return;
    attempts.delete(window);
    window.end();
    onGone(window.page);
    if (open.size === 0) lastClosed.tell();
  };

  const openTarget = async (window: WindowHandle) => {
    lastNumber += 1;
    const url = windowAddress(lastNumber);
    const instance = windowInstance(lastNumber);
    attempts.set(window, url);
    const attached = Promise.withResolvers<void>();
    awaited.set(url, (target, browser) => {
      awaited.delete(url);
      prepare(window.page, target);
      window.page.attach(target);
      window.attach(target, browser, async () => {
        const found = await desktop.find({ instance, processId: keeper.pid ?? 0 });
        if (found) keepAddressOffTitle(found).catch(() => {});
        if (found && !window.icon) parts.wearAppIcon(found);
        return found;
      });
      target.session.onEnded(() => {
        // If the browser has died, its windows come back, so they aren't forgotten.
        if (window.page.target === target) forget(window);
      });
      attached.resolve();
      if (parts.mayLoseRequests()) askAgainWhenLost(target, url);
    });
    const entrance = window.entrance();
    // An ordinary window needs no help, and a start has no time for it.
    const stopWaiting =
      entrance.isHidden || !entrance.hasFrame
        ? await desktop.prepareEntrance({ instance, ...entrance })
        : null;
    try {
      await opening.run(async () => {
        await opener.open(await keeper.running(), url);
        await attached.promise;
      });
    } catch {
      awaited.delete(url);
      if (!open.has(window.page.page) || attempts.get(window) !== url) return;
      window.page.loads.fail({ isMainFrame: true, code: NET_ERRORS.TimedOut, url });
      forget(window);
    } finally {
      // The page may be there before the desktop has told of its window.
      if (stopWaiting) void entrance.whenOpen.then(stopWaiting);
    }
  };

  return {
    open(options) {
      const page = createPageHandle(options.page, () => void openTarget(window));
      const window = createAppWindow(options, page, { desktop, forget: () => forget(window) });
      open.set(page.page, window);
      onMade(page);
      void openTarget(window);
      opened.tell(window.window);
      return window.window;
    },
    all: () => Array.from(open.values(), ({ window }) => window),
    of: (page) => open.get(page)?.window ?? null,
    onOpened: opened.add,
    handleOf: (page) => open.get(page),
    pages: () => Array.from(open.values(), ({ page }) => page),
    ownerOf: (url) => awaited.get(url) ?? null,
    loseAll() {
      for (const window of open.values()) window.lose();
    },
    async closeAll() {
      const closed = Promise.withResolvers<void>();
      lastClosed.add(closed.resolve);
      if (open.size === 0) closed.resolve();
      for (const { window } of open.values()) window.destroy();
      await closed.promise;
    },
    onLastClosed: lastClosed.add,
  };
}
