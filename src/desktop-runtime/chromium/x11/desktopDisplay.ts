import { createListeners, type Stop } from '../../../foundation/ports/listeners.ts';
import { createDeadlinePolicy } from '../../../foundation/timing/deadline.ts';
import type { Display, System } from '../../contract/system.ts';
import type { Point } from '../../contract/values.ts';
import { openConnection, type XConnection } from './connection.ts';
import { connectToDisplay, readAuthority } from './displaySocket.ts';
import { createEntrances, type Entrance } from './entrance.ts';
import { createFocus, type DesktopFocus } from './focus.ts';
import { followIdleTime } from './idleTime.ts';
import { createKeyGrabs } from './keyGrabs.ts';
import { makeLaunchToken } from './launchToken.ts';
import { followPointer } from './pointer.ts';
import { createProperties, type XProperties } from './properties.ts';
import { readScreens } from './screens.ts';
import { findSystemWindow, type SystemWindow, type WindowName } from './systemWindow.ts';

/** The desktop beyond the browser's windows. Where there is no X server it knows nothing, and says so. */
export interface DesktopDisplay {
  /** Resolves when the screens are known, or won't be. */
  whenKnown: Promise<void>;
  /** The screens as they were at the start. Later the pages tell of changes. */
  readonly screens: readonly Display[];
  /** How many of the server's pixels make one of the browser's. A page knows for sure, and hears of changes. */
  noteScale(scale: number): void;
  find(name: WindowName): Promise<SystemWindow | null>;
  /** Called before the browser opens the window. The returned function ends the wait for it. */
  prepareEntrance(entrance: Entrance): Promise<() => void>;
  /** Null where the server sees only a part of what the user does, or can't tell. */
  idleMs(): number | null;
  /** In the pixels of the screens. */
  cursor(): Point;
  /** Null where other programs' windows keep their keys to themselves. */
  readonly shortcuts: NonNullable<System['shortcuts']> | null;
  readonly focus: DesktopFocus;
  /** Lets a program that the user has asked for come forward. Null where the desktop takes none. */
  launchToken(): Promise<string | null>;
  /** Called when the X server has ended, and the user's session with it. */
  onGone(fn: () => void): Stop;
  /** Whether windows can stay above others, and take any shape. */
  readonly canFloat: boolean;
}

interface Line {
  connection: XConnection;
  properties: XProperties;
}

/**
 * A local server answers in a few milliseconds, and one that isn't there refuses at once. But a starting host on a busy
 * machine may take many seconds to read that, and giving up loses the window's saved place.
 */
const answering = createDeadlinePolicy({ name: 'tamb-x-server', timeoutMs: 30_000 });

export function openDesktopDisplay(env: NodeJS.ProcessEnv | null): DesktopDisplay {
  let screens: Display[] = [];
  let scale = 1;
  const gone = createListeners();
  let idleMs: () => number | null = () => null;
  let cursor = (): Point => ({ x: 0, y: 0 });
  /** Beside Wayland the server hears only of what happens in its own windows. */
  const seesAllInput = env !== null && !env.WAYLAND_DISPLAY;

  const connect = async (onClosed: () => void): Promise<XConnection | null> => {
    const socket = env && connectToDisplay(env);
    if (!socket) return null;
    const connection = await openConnection(socket, readAuthority(env));
    socket.once('close', onClosed);
    return connection;
  };
  /** A single line may break. But a server that ends lets nobody in any more, and the next one has another key. */
  const lookAgain = () => void connect(lookAgain).catch(() => gone.tell());
  const open = async (): Promise<Line | null> => {
    // Beside Wayland the session goes on without it.
    const connection = await connect(seesAllInput ? lookAgain : () => {});
    if (!connection) return null;
    // It has to hear of a key before the listeners that act on the key and ask for the pointer's place.
    cursor = followPointer(connection);
    return { connection, properties: createProperties(connection) };
  };
  const line = open().catch(() => null);
  const readAll = async () => {
    const opened = await line;
    if (!opened) return;
    screens = await readScreens(opened.connection, opened.properties);
    scale = screens[0]?.scale ?? 1;
  };
  const followIdle = async () => {
    const opened = await line;
    if (opened && seesAllInput) idleMs = await followIdleTime(opened.connection);
  };
  followIdle().catch(() => {});

  const grabs = line.then((opened) => opened && createKeyGrabs(opened.connection));
  const focus = line.then((opened) => opened && createFocus(opened.connection, opened.properties));
  const entrances = line.then((opened) => opened && createEntrances(opened.connection, opened.properties));
  const shortcuts: NonNullable<System['shortcuts']> = {
    take: async (keys, fn) => (await (await grabs)?.take(keys, fn)) ?? false,
    drop: (keys) => void grabs.then((held) => held?.drop(keys)),
  };

  return {
    whenKnown: answering.run(readAll).catch(() => {}),
    get screens() {
      return screens;
    },
    noteScale(seen) {
      scale = seen;
    },
    idleMs: () => idleMs(),
    cursor() {
      const { x, y } = cursor();
      return { x: Math.round(x / scale), y: Math.round(y / scale) };
    },
    shortcuts: seesAllInput ? shortcuts : null,
    focus: {
      holder: async () => (await focus)?.holder() ?? null,
      give: async (window) => (await focus)?.give(window),
    },
    async launchToken() {
      const opened = await line;
      if (!opened) return null;
      const isOnWayland = !seesAllInput;
      return makeLaunchToken(opened.connection, opened.properties, { isOnWayland }).catch(() => null);
    },
    onGone: gone.add,
    canFloat: env !== null,
    async prepareEntrance(entrance) {
      const ignore = () => {};
      const prepare = await entrances;
      return prepare ? prepare(entrance).catch(() => ignore) : ignore;
    },
    async find(name) {
      const opened = await line;
      if (!opened) return null;
      const window = await findSystemWindow(opened.connection, opened.properties, name).catch(() => null);
      return (
        window && {
          ...window,
          get scale() {
            return scale;
          },
        }
      );
    },
  };
}
