import type { XConnection } from './connection.ts';
import type { XProperties } from './properties.ts';

/**
 * Shows the desktop that the user has just asked for another program. On GNOME, one that is open already comes forward
 * only with such a token. X goes by the time in it, Wayland by what is broadcast. Null where the desktop takes none.
 */
export async function makeLaunchToken(
  { root }: XConnection,
  properties: XProperties,
  { isOnWayland }: { isOnWayland: boolean },
): Promise<string | null> {
  if (!(await properties.lists(root, '_NET_SUPPORTED', '_NET_STARTUP_ID'))) return null;
  // The display's clock and this one are the same.
  const [seconds, nanoseconds] = process.hrtime();
  const now = (seconds * 1000 + Math.floor(nanoseconds / 1e6)) % 2 ** 32;
  const token = `${process.pid}-${seconds}-${nanoseconds}_TIME${now}`;
  // On X, window managers would show the pointer as busy until the program says that it has come.
  if (isOnWayland)
    await properties.broadcast('_NET_STARTUP_INFO', `new: ID=${token} NAME=browser SCREEN=0 SILENT=1`);
  return token;
}
