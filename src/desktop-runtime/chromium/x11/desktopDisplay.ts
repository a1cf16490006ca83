import { createDeadlinePolicy } from '../../../foundation/timing/deadline.ts';
import type { Display } from '../../contract/system.ts';
import { openConnection, type XConnection } from './connection.ts';
import { connectToDisplay, readAuthority } from './displaySocket.ts';
import { followIdleTime } from './idleTime.ts';
import { createProperties, type XProperties } from './properties.ts';
import { readScreens } from './screens.ts';
import { findSystemWindow, type SystemWindow, type WindowName } from './systemWindow.ts';

/** The desktop beyond the browser's windows. Where there is no X server it knows nothing, and says so. */
export interface DesktopDisplay {
  /** Resolves when the screens are known, or won't be. */
  whenKnown: Promise<void>;
  /** The screens as they were at the start. Later the pages tell of changes. */
  readonly screens: readonly Display[];
  find(name: WindowName): Promise<SystemWindow | null>;
  /** Null where the server sees only a part of what the user does, or can't tell. */
  idleMs(): number | null;
}

interface Line {
  connection: XConnection;
  properties: XProperties;
}

/**
 * A local server answers in a few milliseconds, but a starting host on a busy machine takes seconds to read that.
 * Giving up loses the window's saved place.
 */
const answering = createDeadlinePolicy({ name: 'tamb-x-server', timeoutMs: 5000 });

export function openDesktopDisplay(env: NodeJS.ProcessEnv | null): DesktopDisplay {
  let screens: Display[] = [];
  let idleMs: () => number | null = () => null;

  const open = async (): Promise<Line | null> => {
    const socket = env && connectToDisplay(env);
    if (!socket) return null;
    const connection = await openConnection(socket, readAuthority(env));
    return { connection, properties: createProperties(connection) };
  };
  const line = open().catch(() => null);
  const readAll = async () => {
    const opened = await line;
    if (opened) screens = await readScreens(opened.connection, opened.properties);
  };
  const followIdle = async () => {
    const opened = await line;
    // Beside Wayland the server hears only of what happens in its own windows.
    if (opened && !env?.WAYLAND_DISPLAY) idleMs = await followIdleTime(opened.connection);
  };
  followIdle().catch(() => {});

  return {
    whenKnown: answering.run(readAll).catch(() => {}),
    get screens() {
      return screens;
    },
    idleMs: () => idleMs(),
    async find(name) {
      const opened = await line;
      if (!opened) return null;
      const window = await findSystemWindow(opened.connection, opened.properties, name).catch(() => null);
      return window && { ...window, scale: screens[0]?.scale ?? 1 };
    },
  };
}
