import type { Clock } from '../../../foundation/clock.ts';
import { createSystemProxy } from '../../../foundation/network/systemProxy.ts';
import { createListeners } from '../../../foundation/ports/listeners.ts';
import type { Facts } from '../../contract/facts.ts';
import type { AppLink, Life } from '../../contract/life.ts';
import type { BegunStart } from '../beginStart.ts';
import { readFolders } from './folders.ts';
import { createPrimary } from './primary.ts';
import { createQuitOrder, type QuitSteps } from './quitOrder.ts';
import { createSchemeHandlers } from './schemeHandlers.ts';
import { createStartAgain } from './startAgain.ts';

type Served =
  | 'processes'
  | 'engineVersion'
  | 'isOnline'
  | 'usesAssistiveTech'
  | 'onLastWindowClosed'
  | 'onSystemShutdown';

export interface LifeParts extends Omit<QuitSteps, 'endProcess'>, Pick<Life, Served> {
  facts: Facts;
  begun?: Pick<BegunStart, 'primary' | 'isAccelerated'> | undefined;
  /** In place of the folder that the desktop has for the app's data. */
  dataFolder?: string | null;
  clock?: Clock;
  onSessionGone?(fn: () => void): void;
  startBrowser(): Promise<void>;
  browserPid(): number | null;
  graphics: Pick<Life['graphics'], 'features' | 'devices'>;
}

export function createLife(parts: LifeParts): Life {
  const { facts, begun, dataFolder = null, clock, startBrowser, browserPid } = parts;
  const folders = readFolders(facts.appName, process.env, dataFolder);
  const order = createQuitOrder({ ...parts, endProcess: () => process.exit(0) }, clock);
  const links = createListeners<[AppLink]>();
  const shutdowns = createListeners();
  const lastClosed = createListeners();
  let ready: Promise<void> | null = null;

  parts.onLastWindowClosed(() => {
    if (!order.hasBegun) lastClosed.tell();
  });
  const endWithSession = () => {
    shutdowns.tell();
    order.quit();
  };
  // The browser ends by itself then, and would be started anew.
  parts.onSystemShutdown(endWithSession);
  process.on('SIGTERM', endWithSession);
  // The next session may have a display of the same name, where an app without its tray and keyring would turn up.
  parts.onSessionGone?.(endWithSession);
  // Sent by the terminal in which the app was started.
  for (const signal of ['SIGINT', 'SIGHUP'] as const) process.on(signal, order.quit);

  return {
    whenReady: () => (ready ??= startBrowser()),
    folder: (name) => folders[name],
    setDataFolder(path) {
      if (ready || begun) throw new Error('the data folder is in use');
      folders.userData = path;
    },
    onSecondStart: (begun?.primary ?? createPrimary()).onSecondStart,
    onLink: links.add,
    raiseLink: (url) => links.tell({ url, takeOver: () => {} }),
    handleScheme: createSchemeHandlers(facts, folders.home, process.env),
    quit: order.quit,
    onQuitBegan: order.onQuitBegan,
    onQuitSettled: order.onQuitSettled,
    exitNow: (code) => process.exit(code),
    startAgain: createStartAgain(facts, browserPid),
    onLastWindowClosed: lastClosed.add,
    onSystemShutdown: shutdowns.add,
    processes: parts.processes,
    engineVersion: parts.engineVersion,
    graphics: {
      ...parts.graphics,
      wasAcceleratedAtLaunch: begun?.isAccelerated ?? true,
    },
    isOnline: parts.isOnline,
    usesAssistiveTech: parts.usesAssistiveTech,
    proxyFor: createSystemProxy(process.env),
  };
}
