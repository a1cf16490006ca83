import { join } from 'node:path';
import type { DesktopRuntime } from '../contract/desktopRuntime.ts';
import type { Facts } from '../contract/facts.ts';
import { createBrowserSide } from './browserSide.ts';
import { readDevSwitches } from './devSwitches.ts';
import { later } from './later.ts';
import { createLife } from './life/life.ts';
import { createPortRouter } from './ports/portRouter.ts';
import { createServices } from './ports/services.ts';
import { createSecrets } from './secrets/secrets.ts';
import { createSystem } from './system/system.ts';
import { createTheme } from './system/theme.ts';

export interface RuntimeOptions {
  /** Holds the built pages; they are served at `https://app.tamb.invalid/`. */
  pagesFolder?: string;
}

/** The desktop, by way of the system's Chromium. */
export function createChromiumRuntime(given: Facts, options: RuntimeOptions = {}): DesktopRuntime {
  const dev = readDevSwitches(given, process.env);
  const facts: Facts = dev.isHeadless ? { ...given, display: 'headless' } : given;
  const router = createPortRouter();
  const services = createServices();

  const theme = createTheme(() =>
    side.windows.pages().flatMap(({ target }) => (target ? [target.session] : [])),
  );
  const side = createBrowserSide({
    facts,
    router,
    pagesFolder: options.pagesFolder ?? join(facts.resourcesFolder, 'pages'),
    pagesPort: dev.pagesPort,
    settings: () => ({
      profileFolder: join(life.folder('userData'), 'browser'),
      isAccelerated: life.graphics.wasAcceleratedAtLaunch,
    }),
    dress: theme.dress,
    onSystemTheme: theme.hearPage,
  });
  const life = createLife({
    facts,
    dataFolder: dev.dataFolder,
    startBrowser: async () => {
      await Promise.all([side.start(), theme.whenKnown]);
    },
    browserPid: side.pid,
    closeWindows: side.windows.closeAll,
    stopServices: services.stopAll,
    endBrowser: side.end,
    onLastWindowClosed: side.windows.onLastClosed,
  });

  return {
    facts,
    life,
    windows: side.windows,
    channels: side.channels,
    ports: { pair: router.pair, startService: services.start },
    schemes: side.schemes,
    secrets: createSecrets(facts.appName),
    partitions: { named: () => later('Partitions'), onCreated: () => () => {} },
    guests: { judgeAttach: () => later('GuestHost'), onAttached: () => () => {} },
    system: createSystem({ theme, windows: side.windows, channels: side.channels, env: process.env }),
    pictures: { decode: async () => later('Pictures'), fromPixels: () => later('Pictures') },
  };
}
