import type { Stop } from '../../../foundation/ports/listeners.ts';
import type { Rect } from '../../contract/values.ts';
import type { XConnection } from './connection.ts';
import { hearWindow, kindOf } from './hearWindow.ts';
import { readWords, request } from './packets.ts';
import type { XProperties } from './properties.ts';

/** A window of ours as the desktop has it. */
export interface SystemWindow {
  readonly id: number;
  /** How many of the desktop's pixels make one of ours. */
  readonly scale: number;
  readonly connection: XConnection;
  readonly properties: XProperties;
  /** Called when the window has moved, or has another size. */
  onPlaced(fn: () => void): Stop;
  /** Called as the window gets the focus, and as it loses it. */
  onFocused(fn: (isOn: boolean) => void): Stop;
}

export interface WindowName {
  /** The program's own name for the window. */
  instance: string;
  processId: number;
}

const CHANGE_ATTRIBUTES = 2;
const CONFIGURE_WINDOW = 12;
const PLACE_AND_SIZE = 15;
const QUERY_TREE = 15;
const EVENT_MASK = 0x800;
const STRUCTURE_EVENTS = 0x2_0000;
const PROPERTY_EVENTS = 0x40_0000;
const FOCUS_EVENTS = 0x20_0000;
const FOCUS_IN = 9;
const FOCUS_OUT = 10;
const CONFIGURE_NOTIFY = 22;
/** Window managers put a window into a frame, and some put that frame into another. */
const DEEPEST = 3;

export async function findSystemWindow(
  connection: XConnection,
  properties: XProperties,
  name: WindowName,
): Promise<Omit<SystemWindow, 'scale'> | null> {
  const { root, ask, tell } = connection;

  const isWanted = async (window: number) => {
    const [names, [processId]] = await Promise.all([
      properties.readText(window, 'WM_CLASS'),
      properties.read(window, '_NET_WM_PID'),
    ]);
    return names.startsWith(`${name.instance}\0`) && processId === name.processId;
  };
  const findIn = async (parent: number, depth: number): Promise<number | null> => {
    const reply = await ask(request(QUERY_TREE, 0, parent));
    const found = await Promise.all(
      readWords(reply.subarray(32)).map(async (window) => {
        // Any other program's window may close meanwhile.
        const isIt = await isWanted(window).catch(() => false);
        if (isIt) return window;
        return depth < DEEPEST ? findIn(window, depth + 1).catch(() => null) : null;
      }),
    );
    return found.find((window) => window !== null) ?? null;
  };

  const id = await findIn(root, 1);
  if (id === null) return null;
  const heard = STRUCTURE_EVENTS | PROPERTY_EVENTS | FOCUS_EVENTS;
  tell(request(CHANGE_ATTRIBUTES, 0, id, EVENT_MASK, heard));
  return {
    id,
    connection,
    properties,
    onPlaced: (fn) =>
      hearWindow(connection, id, (event) => {
        if (kindOf(event) === CONFIGURE_NOTIFY && event.readUInt32LE(8) === id) fn();
      }),
    onFocused: (fn) =>
      hearWindow(connection, id, (event) => {
        const isOn = kindOf(event) === FOCUS_IN;
        if ((isOn || kindOf(event) === FOCUS_OUT) && event.readUInt32LE(4) === id) fn(isOn);
      }),
  };
}

/** Works for a window that is out of sight, too. */
export function placeWindow({ id, scale, connection }: SystemWindow, { x, y, width, height }: Rect): void {
  const place = [x, y, width, height].map((value) => Math.round(value * scale));
  connection.tell(request(CONFIGURE_WINDOW, 0, id, PLACE_AND_SIZE, ...place));
}
