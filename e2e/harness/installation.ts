import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { appEntryOf, buildApp } from '../../scripts/build/buildApp.ts';
import { openTestDesktop, type TestDesktop } from './testDesktop.ts';
import { type LocalCloud, startLocalCloud } from '../../src/local-cloud/startLocalCloud.ts';
import type { AccountSetup } from '../../src/local-cloud/world/setup/accountSetup.ts';
import { type AppLog, createAppLog } from './appLog.ts';
import { type AppProcess, launchApp } from './appProcess.ts';
import { browserThatHears } from './falseMicrophone.ts';
import { makeDataFolder, removeDataFolder } from './processes.ts';
import { type HiddenErrorWatch, watchHiddenErrors } from './hiddenErrors.ts';
import { freePort } from './pagesPort.ts';
import { createSystemBrowser, type SystemBrowser } from './systemBrowser.ts';
import { until } from './until.ts';

export interface InstallOptions {
  /** What each new account has. `{}` is "Box Bot" and "Server Bot", without a past. */
  world: AccountSetup | 'everyday';
  /** What the user has chosen before the first start. */
  settings?: { themePreference?: 'dark' | 'light'; hardwareAccelerationEnabled?: boolean };
  /** Frames, focus and docks as on a real desktop. */
  hasWindowManager?: boolean;
  /** Lets Bots use this computer. Their root is the installation's `computerRoot`. */
  hasDaemon?: boolean;
  /** A WAV file that the microphone plays. Without one, there is no microphone. */
  microphone?: string;
  /** Added to the app's environment. */
  env?: NodeJS.ProcessEnv;
  /** Errors and unserved calls that are part of the story, by a piece of their text. */
  expects?: readonly (string | RegExp)[];
}

/** One build of the app on a computer of its own: desktop, data folder and cloud. Nothing runs there yet. */
export interface Installation {
  cloud: LocalCloud;
  desktop: TestDesktop['settings'];
  dataFolder: string;
  computerRoot: string;
  systemBrowser: SystemBrowser;
  log: AppLog;
  seams: HiddenErrorWatch;
  launch(...args: string[]): Promise<AppProcess>;
  /** Signs in directly, without the buttons and the login page. */
  signIn(app: AppProcess, email?: string): Promise<void>;
  remove(): Promise<void>;
}

/** Otherwise the app would speak the language of whoever runs the tests. */
const ENGLISH = { LANG: 'C.UTF-8', LANGUAGE: '', LC_ALL: '', LC_MESSAGES: '', LC_TIME: '', LC_ADDRESS: '' };

/** All journeys of a run get the same build, whatever happens to the sources meanwhile. */
export const buildForTests = async () => (process.env.TAMB_TEST_BUILD ??= await buildApp());

export async function installApp(options: InstallOptions): Promise<Installation> {
  const { world, settings, expects = [] } = options;
  const entry = appEntryOf(await buildForTests());
  const log = createAppLog();
  const seams = watchHiddenErrors(expects);
  const [desktop, cloud] = await Promise.all([
    openTestDesktop(options),
    startLocalCloud({
      newAccounts: world === 'everyday' ? { bots: world } : world,
      unserved(call) {
        log.add('cloud', `nothing serves ${call}`);
        seams.noteUnserved('local cloud', call);
      },
    }),
  ]);
  const dataFolder = makeDataFolder();
  // Beside the data folder, since no confined command may work inside that one.
  const computerRoot = `${dataFolder}-computer`;
  mkdirSync(computerRoot);
  const systemBrowser = createSystemBrowser(dataFolder);
  if (settings) writeFileSync(join(dataFolder, 'settings.json'), JSON.stringify({ version: 1, ...settings }));
  const env = {
    ...ENGLISH,
    ...desktop.settings,
    ...systemBrowser.settings,
    TAMB_DEV_DATA_DIR: dataFolder,
    // A killed browser leaves its temporary files behind.
    TMPDIR: dataFolder,
    TAMB_BACKEND_URL: cloud.addresses.backend,
    TAMB_MIVREN_WEBSITE_URL: cloud.addresses.website,
    TAMB_DEV_EGRESS_TUNNEL_PORT: new URL(cloud.addresses.gateway).port,
    // The usual ones are four for the whole computer, and each is kept for a while after a sign-in.
    TAMB_DEV_CALLBACK_PORT: String(await freePort()),
    TAMB_PREPAID_EDGE_URL: cloud.addresses.backend,
    TAMB_UPDATE_FEED_BASE_URL: `${cloud.addresses.backend}/updates`,
    TAMB_DEV_IDENTITY_KEYS: cloud.partnerKeys,
    TAMB_DEV_SITES_URL: `${cloud.addresses.website}/sites`,
    TAMB_LOCAL_EXEC_ROOT: computerRoot,
    // Its shells must not read the start-up files of whoever runs the tests.
    ...(options.hasDaemon ? { HOME: computerRoot } : { TAMB_NO_DAEMON: '1' }),
    ...(options.microphone && browserThatHears(options.microphone, dataFolder)),
    ...options.env,
  };
  const onLine = (line: string) => {
    log.add('host', line);
    seams.noteHostLine(line);
  };

  return {
    cloud,
    desktop: desktop.settings,
    dataFolder,
    computerRoot,
    systemBrowser,
    log,
    seams,
    launch: (...args) => launchApp({ entry, args, env, onLine }),
    async signIn(app, email) {
      const call = (method: string) => `tamb.edge.invoke('tamb:main:call:${method}', null)`;
      // Until the host serves its pages, their calls are rejected.
      await until('the host', () => app.ask(call('getMivrenAuthStatus')), app.ended);
      const [reply] = await Promise.all([
        app.ask<{ value?: { kind: string } }>(call('loginMivren')),
        systemBrowser
          .nextLoginUrl()
          .then((url) => cloud.control.approveLogin({ url, ...(email && { email }) })),
      ]);
      if (reply.value?.kind !== 'logged-in') throw new Error(`Signing in gave ${JSON.stringify(reply)}`);
    },
    async remove() {
      removeDataFolder(dataFolder);
      removeDataFolder(computerRoot);
      desktop.close();
      await cloud.stop();
    },
  };
}
