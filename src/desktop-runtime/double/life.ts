import type { Clock } from '../../foundation/clock.ts';
import { createEvents, createListeners } from '../../foundation/ports/listeners.ts';
import { createQuitOrder } from '../chromium/life/quitOrder.ts';
import type { Facts } from '../contract/facts.ts';
import type { AppLink, Life } from '../contract/life.ts';
import type { Seen } from './seen.ts';
import { STOPPED_CODE } from './services.ts';
import type { Later } from './turns.ts';
import type { World } from './world.ts';

/** Thrown where the real process would have ended, so that nothing behind it runs. */
class ProcessEndedError extends Error {
  override name = 'ProcessEndedError';
}

export interface LifeControls {
  /** The user starts the app a second time. */
  secondStart(argv: string[], cwd?: string): void;
  /** The user's session ends. */
  shutDown(): void;
  macUpdate(what: 'staged' | 'error' | 'none', message?: string): void;
}

export interface LifeParts {
  facts: Facts;
  world: World;
  seen: Seen;
  later: Later;
  clock: Clock;
  closeWindows(): Promise<void>;
  onLastWindowClosed: Life['onLastWindowClosed'];
}

export function createLife(parts: LifeParts): { life: Life; controls: LifeControls; isReady(): boolean } {
  const { facts, world, seen, later, clock, closeWindows, onLastWindowClosed } = parts;
  const secondStarts = createListeners<[string[], string]>();
  const links = createListeners<[AppLink]>();
  const shutdowns = createListeners();
  const lastClosed = createListeners();
  const macUpdates = createEvents<'staged' | 'error' | 'none', [string | undefined]>();
  let isReady = false;

  const order = createQuitOrder(
    {
      closeWindows,
      stopServices: () => seen.services.forEach((service) => service.exit(STOPPED_CODE)),
      endBrowser: async () => {},
      endProcess: () => void (seen.exitCode ??= 0),
    },
    clock,
  );
  onLastWindowClosed(() => {
    if (!order.hasBegun) lastClosed.tell();
  });
  const beforeReady = (what: string) => {
    if (isReady) throw new Error(`${what} can be set only before the runtime is ready`);
  };

  const life: Life = {
    async whenReady() {
      isReady = true;
    },
    folder: (name) => world.folders[name],
    setDataFolder(path) {
      beforeReady('the data folder');
      world.folders.userData = path;
    },
    onSecondStart: secondStarts.add,
    onLink: links.add,
    raiseLink: (url) => links.tell({ url, takeOver: () => {} }),
    handleScheme(scheme, program, args) {
      if (facts.isPackaged) seen.schemeHandlers[scheme] = [program, ...args];
      return facts.isPackaged;
    },
    quit: order.quit,
    onQuitBegan: order.onQuitBegan,
    onQuitSettled: order.onQuitSettled,
    exitNow(code) {
      seen.exitCode ??= code;
      throw new ProcessEndedError(`the process has ended with code ${seen.exitCode}`);
    },
    startAgain({ program, args, env = {} }) {
      const command = program
        ? { program, args }
        : { program: facts.program, args: [...facts.entryArgs, ...args] };
      seen.nextStart = { ...command, env };
    },
    onLastWindowClosed: lastClosed.add,
    onSystemShutdown: shutdowns.add,
    processes: async () => world.processes,
    engineVersion: async () => '131.0.6778.85',
    graphics: {
      wasAcceleratedAtLaunch: true,
      features: () => world.graphics.features,
      devices: async () => world.graphics.devices,
    },
    isOnline: () => world.isOnline,
    usesAssistiveTech: () => world.usesAssistiveTech,
    proxyFor: async () => world.proxy,
  };
  if (facts.platform === 'darwin') {
    life.applicationsFolder = {
      isInside: () => world.isInApplicationsFolder,
      moveIn: () => (world.isInApplicationsFolder = true),
    };
    life.macUpdater = {
      setFeed: () => {},
      check: () => {},
      quitAndInstall: order.quit,
      on: (what, fn) => macUpdates.on(what, fn),
    };
  }

  return {
    life,
    isReady: () => isReady,
    controls: {
      secondStart: (argv, cwd = world.folders.home) => later(() => secondStarts.tell(argv, cwd)),
      shutDown: () =>
        later(() => {
          shutdowns.tell();
          order.quit();
        }),
      macUpdate: (what, message) => later(() => macUpdates.tell(what, message)),
    },
  };
}
