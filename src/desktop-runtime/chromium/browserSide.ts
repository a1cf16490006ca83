import type { Facts } from '../contract/facts.ts';
import { type BridgedChannels, createChannels } from './bridge/channels.ts';
import { createBrowserKeeper } from './browser/browserKeeper.ts';
import { startBrowserProcess } from './browser/browserProcess.ts';
import type { Session } from './browser/devtools.ts';
import { createWindowOpener, headlessOpener } from './browser/openTarget.ts';
import { writeProfilePreferences } from './browser/profilePreferences.ts';
import { browserSwitches, startSwitches } from './browser/switches.ts';
import { findBrowserProgram } from './browserProgram.ts';
import { type LoopbackServer, startLoopbackServer } from './loopback/loopbackServer.ts';
import { createPageFinder } from './pages/pageFinder.ts';
import { attachToTargets } from './pages/targets.ts';
import type { PortRouter } from './ports/portRouter.ts';
import { APP_ORIGIN } from './schemes/addresses.ts';
import { createAnswerer } from './schemes/answerer.ts';
import { createAppFiles } from './schemes/appFiles.ts';
import { openRequestRoad } from './schemes/requestRoad.ts';
import { createSchemes, type ServedSchemes } from './schemes/schemes.ts';
import { followReports } from './windows/followReports.ts';
import { createWindows, type OpenWindows } from './windows/windows.ts';

/** For the loopback server, the places of windows and the clipboard. */
const APP_PERMISSIONS = ['loopback-network', 'window-management', 'clipboard-read', 'clipboard-write'];

export interface BrowserSideParts {
  facts: Facts;
  router: PortRouter;
  pagesFolder: string;
  pagesPort: number | null;
  /** Before the first script of each page. */
  dress(page: Session): void;
  onSystemTheme(isDark: boolean): void;
  /** Asked when the browser starts. */
  settings(): { profileFolder: string; isAccelerated: boolean };
}

/** All that lives in the browser: windows, their pages, and what the pages ask for. */
export interface BrowserSide {
  windows: OpenWindows;
  channels: BridgedChannels;
  schemes: ServedSchemes;
  start(): Promise<void>;
  pid(): number | null;
  end(): Promise<void>;
}

export function createBrowserSide(parts: BrowserSideParts): BrowserSide {
  const { facts, router, pagesFolder, pagesPort, settings, dress, onSystemTheme } = parts;
  const program = findBrowserProgram(process.env);
  let loopback: LoopbackServer | null = null;

  const schemes = createSchemes(() => loopback !== null);
  const channels = createChannels({
    router,
    loopback: () => loopback!,
    windowOf: (page) => windows.of(page),
  });

  const startBrowser = async () => {
    if (!program) throw new Error('no browser that can draw the app is installed');
    const { profileFolder, isAccelerated } = settings();
    writeProfilePreferences(profileFolder);
    loopback ??= await startLoopbackServer();
    const devtools = await startBrowserProcess(
      program,
      browserSwitches(facts, { profileFolder, isAccelerated, pagesPort }),
    );
    const { browser } = devtools;
    await Promise.all([
      // To the app's own origin alone, which no other content ever gets.
      ...APP_PERMISSIONS.map((name) =>
        browser.send('Browser.setPermission', {
          permission: { name },
          setting: 'granted',
          origin: APP_ORIGIN,
        }),
      ),
      openRequestRoad(devtools, {
        schemeNames: schemes.names,
        pageOf: createPageFinder(windows.pages),
        answerer: createAnswerer({
          browser,
          loopback,
          schemes,
          answerFile: createAppFiles(pagesFolder),
          iconOf: ({ page }) => windows.handleOf(page)?.icon,
          answerNow: channels.answerNow,
        }),
      }),
      attachToTargets(devtools, {
        ownerOf: (url) => {
          const owner = windows.ownerOf(url);
          return owner && ((target) => owner(target, browser));
        },
      }),
    ]);
    browser.on('Target.targetCrashed', ({ targetId, status }) => {
      const page = windows.pages().find(({ target }) => target?.id === targetId);
      page?.lose(status === 'killed' ? 'killed' : 'crashed', 'process');
    });
    return devtools;
  };

  const keeper = createBrowserKeeper(startBrowser);
  const windowOpener = () => createWindowOpener(program!, settings().profileFolder, startSwitches(facts));
  const windows = createWindows({
    keeper,
    opener: {
      open: (browser, url) =>
        (facts.display === 'headless' ? headlessOpener : windowOpener()).open(browser, url),
    },
    onMade: channels.adopt,
    prepare(page, target) {
      dress(target.session);
      channels.attach(page, target);
    },
    onGone: ({ page }) => channels.forget(page),
  });
  keeper.onLost(windows.loseAll);
  followReports(channels, windows, onSystemTheme);

  return {
    windows,
    channels,
    schemes,
    async start() {
      await keeper.running();
    },
    pid: () => keeper.pid,
    async end() {
      await keeper.end();
      loopback?.close();
    },
  };
}
