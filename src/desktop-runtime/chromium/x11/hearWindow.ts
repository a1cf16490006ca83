import type { Stop } from '../../../foundation/ports/listeners.ts';
import type { XConnection } from './connection.ts';

const DESTROY_NOTIFY = 17;

/** The highest bit tells whether the server or the window manager has sent it. */
export const kindOf = (event: Buffer): number => event[0]! & 0x7f;

/** Stops once the window is gone: the connection outlives it, and would keep whatever the listener knows. */
export function hearWindow(
  { onEvent }: Pick<XConnection, 'onEvent'>,
  window: number,
  fn: (event: Buffer) => void,
): Stop {
  const stop = onEvent((event) => {
    if (kindOf(event) === DESTROY_NOTIFY && event.readUInt32LE(8) === window) stop();
    else fn(event);
  });
  return stop;
}
