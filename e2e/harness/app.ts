import { mkdirSync, symlinkSync } from 'node:fs';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { CODE_CACHE_FOLDER } from '../../src/contracts/boot/stages.ts';
import type { LocalCloud } from '../../src/local-cloud/startLocalCloud.ts';
import type { AppProcess } from './appProcess.ts';
import { attachToPage } from './attachToPage.ts';
import { type ChatWindow, chatWindow } from './chatWindow.ts';
import { askHost } from './hostCalls.ts';
import { buildForTests, type Installation, installApp, type InstallOptions } from './installation.ts';
import { crash, type FamilyMember, familyOf } from './processes.ts';
import { PATIENCE_MS, until } from './until.ts';
import { watchPages } from './watchPages.ts';

export interface WindowSize {
  width: number;
  height: number;
}

export interface AppOptions extends Omit<InstallOptions, 'settings'> {
  theme?: 'dark' | 'light';
  /** An e-mail address, or true for Ada Lovelace. */
  signedIn?: boolean | string;
  /** At most 1600 by 1000, as the display is. */
  size?: WindowSize;
  /** The page that shows every control, in place of the app's own. */
  showsGallery?: boolean;
  /**
   * The user's preference. Journeys set it unless they say otherwise: without a graphics card, every frame is
   * expensive.
   */
  reducesMotion?: boolean;
}

/** The real app with a driver in its window. `page`, `chat` and `process` are always those of the latest start. */
export interface App {
  readonly page: Page;
  readonly chat: ChatWindow;
  readonly process: AppProcess;
  readonly installation: Installation;
  readonly cloud: LocalCloud;
  readonly dataFolder: string;
  /** Starts the app again, after `quit` or a crash. */
  start(): Promise<void>;
  /** Finds the window anew: a page or browser that has died takes the driver's old one along. */
  attach(): Promise<void>;
  quit(): Promise<void>;
  /** Every process of the app that runs now. */
  family(): FamilyMember[];
  /** Kills the app's processes whose command matches. */
  crash(command: RegExp): void;
  /** What the system's browser was to open. */
  openedUrls(): string[];
  /** Allows the login that the app has sent the user to the browser for. */
  allowNextLogin(email: string): Promise<void>;
  resize(size: WindowSize): Promise<void>;
  setTheme(theme: 'dark' | 'light'): Promise<void>;
  screenshot(path: string): Promise<void>;
}

/** For `journey` and `withApp`, which open and close the app. */
export interface AppLife {
  app: App;
  open(): Promise<void>;
  /** The open seams found since the last call. */
  takeFindings(): string[];
  /** `page` is undefined if the app hasn't come that far. */
  evidence(): { page: Page | undefined; log: string };
  close(): Promise<void>;
}

export function createAppLife(options: AppOptions): AppLife {
  let installation: Installation | undefined;
  let running: AppProcess | undefined;
  let page: Page | undefined;
  const disconnect = async () => page?.context().browser()?.close();

  const app: App = {
    get page() {
      return opened(page);
    },
    get chat() {
      return chatWindow(app.page);
    },
    get process() {
      return opened(running);
    },
    get installation() {
      return opened(installation);
    },
    get cloud() {
      return app.installation.cloud;
    },
    get dataFolder() {
      return app.installation.dataFolder;
    },
    async start() {
      running = await app.installation.launch();
      await app.attach();
    },
    async attach() {
      const { pagesPort, ended } = app.process;
      await disconnect();
      page = await until('a window', () => attachToPage(pagesPort), ended);
      page.context().setDefaultTimeout(PATIENCE_MS);
      // The host answers when a page asks whether it may close. Unless somebody listens, the driver says yes.
      page.context().on('dialog', () => {});
      await watchPages(page, app.installation);
      if (options.reducesMotion) await page.emulateMedia({ reducedMotion: 'reduce' });
    },
    quit: () => app.process.quit(),
    family: () => familyOf(app.dataFolder),
    crash: (command) => crash(app.dataFolder, command),
    openedUrls: () => app.installation.systemBrowser.openedUrls(),
    async allowNextLogin(email) {
      await app.cloud.control.approveLogin({
        url: await app.installation.systemBrowser.nextLoginUrl(),
        email,
      });
    },
    async resize(size) {
      const devtools = await app.page.context().newCDPSession(app.page);
      const { windowId } = await devtools.send('Browser.getWindowForTarget');
      await devtools.send('Browser.setWindowBounds', { windowId, bounds: { left: 0, top: 0, ...size } });
      await devtools.detach();
      await app.page.waitForFunction(({ width }) => outerWidth === width, size);
    },
    async setTheme(preference) {
      await askHost(app.page, 'setThemePreference', { preference });
      await app.page.locator(`html[data-theme="${preference}"]`).waitFor({ state: 'attached' });
    },
    async screenshot(path) {
      await app.page.evaluate(() => document.fonts.ready);
      await app.page.screenshot({ path, animations: 'disabled' });
    },
  };

  return {
    app,
    async open() {
      const { signedIn, size, theme, env, showsGallery } = options;
      const build = await buildForTests();
      installation = await installApp({
        ...options,
        // The display has no graphics card, and imitating one costs more than drawing without.
        settings: { hardwareAccelerationEnabled: false, ...(theme && { themePreference: theme }) },
        env: {
          NODE_COMPILE_CACHE: join(build, 'compile-cache'),
          ...(showsGallery && { TAMB_DEV_PAGE: 'gallery' }),
          ...env,
        },
      });
      // What one start has compiled serves all later starts of this build.
      const compiled = join(build, CODE_CACHE_FOLDER);
      mkdirSync(compiled, { recursive: true });
      symlinkSync(compiled, join(installation.dataFolder, CODE_CACHE_FOLDER));
      await app.start();
      // The gallery never tells the host that it is ready, and needs nothing of it.
      if (!showsGallery) await app.process.settled;
      if (size) await app.resize(size);
      if (!signedIn) return;
      await installation.signIn(app.process, signedIn === true ? undefined : signedIn);
      await app.page.getByRole('button', { name: 'Sign in', exact: true }).waitFor({ state: 'detached' });
    },
    takeFindings: () => installation?.seams.take() ?? [],
    evidence: () => ({ page, log: installation?.log.text() ?? '' }),
    async close() {
      await installation?.remove();
      await disconnect();
    },
  };
}

function opened<Part>(part: Part | undefined): Part {
  if (part === undefined) throw new Error('The app isn’t open yet: use it inside a test.');
  return part;
}
