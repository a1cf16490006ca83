import type { XConnection } from './connection.ts';
import type { XProperties } from './properties.ts';

/**
 * Tells the desktop that the user has just asked for another program. On Wayland, one that is open already comes
 * forward only with the answered token. Null where the desktop doesn't take such tokens from X: they'd do harm.
 */
export async function makeLaunchToken(
  { root }: XConnection,
  properties: XProperties,
): Promise<string | null> {
  if (!(await properties.lists(root, '_NET_SUPPORTED', '_NET_STARTUP_ID'))) return null;
  // The display's clock and this one are the same.
  const [seconds, nanoseconds] = process.hrtime();
  const now = (seconds * 1000 + Math.floor(nanoseconds / 1e6)) % 2 ** 32;
  const token = `${process.pid}-${seconds}-${nanoseconds}_TIME${now}`;
  await properties.broadcast('_NET_STARTUP_INFO', `new: ID=${token} NAME=browser SCREEN=0 SILENT=1`);
  return token;
}
