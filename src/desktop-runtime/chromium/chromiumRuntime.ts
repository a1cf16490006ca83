import { join } from 'node:path';
import type { DesktopRuntime } from '../contract/desktopRuntime.ts';
import { createNetwork, type Network } from '../../foundation/network/network.ts';
import { iconOnDesktop } from '../../foundation/system/nameOnDesktop.ts';
import { createDelayPolicy } from '../../foundation/timing/delay.ts';
import type { Facts } from '../contract/facts.ts';
import type { Windows } from '../contract/windows.ts';
import { createPictures } from '../pictures/pictures.ts';
import type { BegunStart } from './beginStart.ts';
import { createBrowserSide } from './browserSide.ts';
import { createDesktopServices } from './desktop-services/desktopServices.ts';
import { readDevSwitches } from './devSwitches.ts';
import { createLife } from './life/life.ts';
import { createOnline } from './life/online.ts';
import { createPortRouter } from './ports/portRouter.ts';
import { createServices } from './ports/services.ts';
import { createSecrets } from './secrets/secrets.ts';
import { createSystem } from './system/system.ts';
import { createTheme } from './system/theme.ts';
import { createTimeZone } from './system/timeZone.ts';
import { openDesktopDisplay } from './x11/desktopDisplay.ts';

export interface RuntimeOptions {
  /** When the browser was started ahead of the runtime. */
  begun?: BegunStart;
  /** Holds the built pages; they are served at `https://app.tamb.invalid/`. */
  pagesFolder?: string;
  /** Sent with each page. It has to admit the origin at which pages connect their ports. */
  contentPolicy?: (socketOrigin: string) => string;
  /** How the gate connects to a host that a page may reach. */
  connect?: Network['connect'];
}

/** The desktop, by way of the system's Chromium. */
export function createChromiumRuntime(given: Facts, options: RuntimeOptions = {}): DesktopRuntime {
  const { facts, dev } = readDevSwitches(given, process.env);
  const { begun } = options;
  const router = createPortRouter();
  const services = createServices();
  const desktop = openDesktopDisplay(facts.display === 'x11' ? process.env : null);

  const pageSessions = () => side.windows.pages().flatMap(({ target }) => (target ? [target.session] : []));
  const theme = createTheme(pageSessions);
  const timeZone = createTimeZone(pageSessions);
  const online = createOnline();
  const desktopServices = createDesktopServices({
    appName: facts.appName,
    icon: iconOnDesktop(facts),
    env: process.env,
    idleMsOfScreen: desktop.idleMs,
  });
  const side = createBrowserSide({
    facts,
    begun,
    router,
    pagesFolder: options.pagesFolder ?? join(facts.resourcesFolder, 'pages'),
    contentPolicy: options.contentPolicy,
    connect: options.connect ?? createNetwork({ env: process.env }).connect,
    pagesPort: dev.pagesPort,
    pagesServer: dev.pagesServer,
    settings: () => ({
      profileFolder: join(life.folder('userData'), 'browser'),
      isAccelerated: life.graphics.wasAcceleratedAtLaunch,
      hasNetworkProcess: dev.hasNetworkProcess,
    }),
    dress(page) {
      theme.dress(page);
      timeZone.dress(page);
    },
    desktop,
    hearSystem({ isDark, isOnline }) {
      theme.hearPage(isDark);
      online.hearPage(isOnline);
    },
  });
  const life = createLife({
    facts,
    begun,
    dataFolder: dev.dataFolder,
    async startBrowser() {
      try {
        await Promise.all([side.start(), theme.ask(), desktop.whenKnown]);
      } catch (error) {
        // Without a window, only a notice can tell the user.
        await desktopServices.follow().catch(() => {});
        throw error;
      }
    },
    browserPid: side.pid,
    closeWindows: side.windows.closeAll,
    stopServices: services.stopAll,
    endBrowser: side.end,
    onLastWindowClosed: side.windows.onLastClosed,
    onSystemShutdown: desktopServices.power.onShutdown,
    onSessionGone: desktop.onGone,
    processes: side.processes,
    engineVersion: side.engineVersion,
    graphics: side.graphics,
    isOnline: online.isOnline,
    usesAssistiveTech: desktopServices.usesAssistiveTech,
  });
  // Without a display the browser can't start, and each try would hold up the quit until the next session has one.
  life.onQuitBegan(side.startNoMore);
  const firstPage = Promise.withResolvers<void>();
  whenFirstPageLoads(side.windows, () => {
    firstPage.resolve();
    calm.arm(() => {
      for (const work of [desktopServices.follow(), side.graphics.refresh()]) work.catch(() => {});
    });
  });

  return {
    facts,
    life,
    windows: side.windows,
    channels: side.channels,
    ports: { pair: router.pair, startService: services.start },
    schemes: side.schemes,
    gate: side.gate,
    secrets: createSecrets(facts.appName, firstPage.promise),
    partitions: side.partitions,
    guests: side.guests,
    // Nobody would see them.
    ...(facts.display !== 'headless' && { siteWindows: side.siteWindows }),
    hiddenPages: side.hiddenPages,
    system: createSystem({
      facts,
      theme,
      ...desktopServices,
      desktop,
      windows: side.windows,
      channels: side.channels,
      folder: life.folder,
      env: process.env,
    }),
    pictures: createPictures(),
  };
}

/** The page has loaded, but goes on to draw itself, and the host to start its services. */
const calm = createDelayPolicy({ name: 'tamb-desktop-services', delayMs: 3000 });

function whenFirstPageLoads(windows: Windows, run: () => void): void {
  const stopWaiting = windows.onOpened(({ page }) => {
    stopWaiting();
    const stopListening = page.onLoaded(() => {
      stopListening();
      run();
    });
  });
}
