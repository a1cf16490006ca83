import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { lazy } from '../../foundation/lazy.ts';
import type { Network } from '../../foundation/network/network.ts';
import { createDeadlinePolicy } from '../../foundation/timing/deadline.ts';
import { createDelayPolicy } from '../../foundation/timing/delay.ts';
import { createRetryPolicy } from '../../foundation/timing/retry.ts';
import type { Facts } from '../contract/facts.ts';
import type { Gate } from '../contract/gate.ts';
import type { HiddenPages } from '../contract/hiddenPages.ts';
import type { Life } from '../contract/life.ts';
import type { SiteWindows } from '../contract/siteWindows.ts';
import type { BegunStart } from './beginStart.ts';
import { type BridgedChannels, createChannels } from './bridge/channels.ts';
import { createBrowserKeeper } from './browser/browserKeeper.ts';
import { type DevTools, type Session, TargetGoneError } from './browser/devtools.ts';
import { createGraphics, type FollowedGraphics } from './browser/graphics.ts';
import { launchBrowser } from './browser/launchBrowser.ts';
import { createWindowOpener, headlessOpener } from './browser/openTarget.ts';
import { readProcesses } from './browser/processes.ts';
import { type BrowserChoices, startSwitches } from './browser/switches.ts';
import { findBrowserProgram } from './browserProgram.ts';
import { createLeases } from './gate/leases.ts';
import { createGuestSide, type GuestSide } from './guests/guests.ts';
import { createHiddenPages } from './hidden-pages/hiddenPages.ts';
import { reserveHostPorts } from './loopback/hostPorts.ts';
import { createHostServers } from './loopback/hostServers.ts';
import type { LoopbackServer } from './loopback/loopbackServer.ts';
import { attachToTargets } from './pages/targets.ts';
import type { PortRouter } from './ports/portRouter.ts';
import { APP_ORIGIN, ICON_PIXELS_PATH } from './schemes/addresses.ts';
import { createAnswerer } from './schemes/answerer.ts';
import { createAppFiles, createServerFiles } from './schemes/appFiles.ts';
import { createKeptFiles } from './schemes/keptFiles.ts';
import { openRequestRoad } from './schemes/requestRoad.ts';
import { createSchemes, type ServedSchemes } from './schemes/schemes.ts';
import { createSiteWindows } from './site-windows/siteWindows.ts';
import { followReports } from './windows/followReports.ts';
import type { SystemFacts } from './windows/pageFacts.ts';
import { createWindows, type OpenWindows } from './windows/windows.ts';
import type { DesktopDisplay } from './x11/desktopDisplay.ts';
import { keepWindowIcon } from './x11/windowIcon.ts';

/** For the loopback server, the places of windows, the clipboard, calls, and photos of cards. */
const APP_PERMISSIONS = [
  'loopback-network',
  'window-management',
  'clipboard-read',
  'clipboard-write',
  'microphone',
  'camera',
];

class BrowserEndedError extends Error {
  override name = 'BrowserEndedError';
}

/** The browser itself waits 20 seconds for another that holds its profile and doesn't answer, and then ends it. */
const starting = createDeadlinePolicy({ name: 'tamb-browser-start', timeoutMs: 45_000 });

/**
 * The browser of an app that was killed lives on for a moment. Until it has closed the profile, a new browser hands its
 * task over to it and ends at once.
 */
const startingAgain = createRetryPolicy({
  name: 'tamb-browser-start-again',
  initialDelayMs: 250,
  maxDelayMs: 2000,
  maxAttempts: 6,
  shouldRetry: (error) => error instanceof BrowserEndedError,
  keepEventLoopAliveDuringWaits: true,
});

/** A page that closes while it loads may lose its process first, and is gone a moment later. */
const closing = createDelayPolicy({ name: 'tamb-page-closing', delayMs: 1000 });

export interface BrowserSideParts {
  facts: Facts;
  begun: BegunStart | undefined;
  router: PortRouter;
  pagesFolder: string;
  contentPolicy: ((socketOrigin: string) => string) | undefined;
  connect: Network['connect'];
  pagesPort: number | null;
  pagesServer: URL | null;
  /** Prepares each page before its first script runs. */
  dress(page: Session): void;
  desktop: DesktopDisplay;
  hearSystem(facts: SystemFacts): void;
  /** Asked when the browser starts. */
  settings(): Omit<BrowserChoices, 'pagesPort'>;
}

/** All that lives in the browser: windows, their pages, and what the pages ask for. */
export interface BrowserSide
  extends Pick<Life, 'processes' | 'engineVersion'>,
    Pick<GuestSide, 'guests' | 'partitions'> {
  graphics: FollowedGraphics;
  windows: OpenWindows;
  channels: BridgedChannels;
  schemes: ServedSchemes;
  gate: Gate;
  siteWindows: SiteWindows;
  hiddenPages: HiddenPages;
  start(): Promise<void>;
  pid(): number | null;
  /** The app quits, and a browser that dies meanwhile stays dead. */
  startNoMore(): void;
  end(): Promise<void>;
}

export function createBrowserSide(parts: BrowserSideParts): BrowserSide {
  const { facts, router, pagesFolder, pagesPort, pagesServer, settings, dress, desktop, hearSystem } = parts;
  const leases = createLeases();
  const places = lazy(() => parts.begun?.places ?? reserveHostPorts());
  const answerFile = pagesServer ? createServerFiles(pagesServer) : createAppFiles(pagesFolder);
  const servers = lazy(() => createHostServers(places(), leases, parts.connect, createKeptFiles(answerFile)));
  let begunBrowser = parts.begun?.browser;
  let loopback: LoopbackServer | null = null;

  const schemes = createSchemes(() => loopback !== null);
  const channels = createChannels({
    router,
    loopback: () => loopback!,
    windowOf: (page) => windows.of(page),
  });

  /** Everything that has to be in place before the first window. */
  const prepare = async (devtools: DevTools, server: LoopbackServer) => {
    const { browser } = devtools;
    const refused = new Set<string>();
    browser.on('Target.targetCrashed', ({ targetId, status }) => {
      const page = windows.pages().find(({ target }) => target?.id === targetId);
      page?.lose(status === 'killed' ? 'killed' : 'crashed', 'process');
    });
    await Promise.all([
      // Granted to the app's own origin alone, which no other content ever gets.
      ...APP_PERMISSIONS.map((name) =>
        browser.send('Browser.setPermission', {
          permission: { name },
          setting: 'granted',
          origin: APP_ORIGIN,
        }),
      ),
      // The app saves files by way of the host, where the user says where.
      browser.send('Browser.setDownloadBehavior', { behavior: 'deny' }),
      openRequestRoad(devtools, {
        leases,
        schemeNames: schemes.names,
        isRefused: (frameId) => refused.has(frameId),
        pages: windows.pages,
        strangers: [guestSide, siteWindows],
        answerer: createAnswerer({
          browser,
          loopback: server,
          schemes,
          leases,
          answerFile,
          contentPolicy: parts.contentPolicy?.(server.socketOrigin),
          iconOf: ({ page }) => windows.handleOf(page)?.icon,
          answerNow: channels.answerNow,
        }),
      }),
      attachToTargets(devtools, {
        ownerOf: ({ url, browserContextId }) => {
          const owner = windows.ownerOf(url);
          if (owner) return (target) => owner(target, browser);
          return siteWindows.ownerOf(browserContextId) ?? hiddenPages.ownerOf(browserContextId);
        },
        refuse: (targetId) => void refused.add(targetId),
      }),
    ]);
  };
  const startBrowser = async () => {
    const browser = begunBrowser ?? launchBrowser(facts, { ...settings(), pagesPort }, places().ports);
    begunBrowser = undefined;
    // The browser takes the longest, and everything that it doesn't need is loaded after it has begun.
    const [started, server] = await Promise.all([browser, servers().start()]);
    loopback = server;
    try {
      await starting.run(() => prepare(started, server));
      return started;
    } catch (error) {
      await started.end();
      if (!(error instanceof TargetGoneError)) throw error;
      throw new BrowserEndedError(started.lastError() ?? 'The browser ended right after it started.');
    }
  };

  const keeper = createBrowserKeeper((leaving) =>
    startingAgain.runWithRetry(() => {
      leaving.throwIfAborted();
      return startBrowser();
    }),
  );
  const windowOpener = () =>
    createWindowOpener(findBrowserProgram(process.env)!, settings().profileFolder, startSwitches(facts));
  const windows = createWindows({
    keeper,
    desktop,
    opener: {
      open: (browser, url) =>
        (facts.display === 'headless' ? headlessOpener : windowOpener()).open(browser, url),
    },
    wearAppIcon(window) {
      readFile(join(pagesFolder, ICON_PIXELS_PATH))
        .then((pixels) => keepWindowIcon(window, pixels))
        // If this fails, the window keeps the browser's small icon.
        .catch(() => {});
    },
    mayLoseRequests: () => settings().hasNetworkProcess,
    onMade: channels.adopt,
    prepare(page, target) {
      dress(target.session);
      channels.attach(page, target);
      // A browser that has lost the process which starts all others reports this in place of a crash.
      target.session.on('Inspector.detached', ({ reason }) => {
        if (reason !== 'Render process gone.') return;
        const givingUp = closing.arm(keeper.giveUp);
        target.session.onEnded(givingUp.dispose);
      });
    },
    onGone: ({ page }) => channels.forget(page),
  });
  const guestSide = createGuestSide({
    leases,
    pages: windows.pages,
    browser: async () => (await keeper.running()).browser,
    dress,
  });
  const siteWindows = createSiteWindows({
    leases,
    browser: async () => (await keeper.running()).browser,
    dress,
  });
  const hiddenPages = createHiddenPages({ browser: async () => (await keeper.running()).browser, router });
  keeper.onLost(windows.loseAll);
  followReports(channels, windows, hearSystem);

  return {
    windows,
    channels,
    schemes,
    guests: guestSide.guests,
    partitions: guestSide.partitions,
    siteWindows,
    hiddenPages,
    gate: { lease: (url) => leases.take(new URL(url), { mustBePublic: false }) },
    graphics: createGraphics(async () => (await keeper.running()).browser),
    async processes({ namingFramesFromKb } = { namingFramesFromKb: 0 }) {
      // Asking for frames leaves a process behind, so it is done only where there is more than one to tell apart.
      const pages = windows
        .pages()
        .flatMap(({ target }) => (target?.hasRemoteFrames ? [target.session] : []));
      return readProcesses((await keeper.running()).browser, pages, namingFramesFromKb);
    },
    async engineVersion() {
      const { product } = await (await keeper.running()).browser.send('Browser.getVersion');
      return product.slice(product.indexOf('/') + 1);
    },
    async start() {
      await keeper.running();
    },
    pid: () => keeper.pid,
    startNoMore: keeper.startNoMore,
    async end() {
      await keeper.end();
      if (loopback) servers().close();
    },
  };
}
