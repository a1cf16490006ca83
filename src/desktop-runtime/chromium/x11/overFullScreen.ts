import { hearWindow, kindOf } from './hearWindow.ts';
import type { SystemWindow } from './systemWindow.ts';
import { isManagedBy, keepAbove } from './windowWishes.ts';

const PROPERTY_NOTIFY = 28;

/**
 * XFCE and GNOME show a window that stays above others over a full-screen one, too. Plasma shows only urgent notices
 * there. The window passes for one no longer than it must, since it then covers the notices of other programs.
 */
export async function stayOverFullScreen(window: SystemWindow): Promise<void> {
  const { id, connection, properties } = window;
  const { root } = connection;
  if (!(await isManagedBy(window, 'KWin'))) return;
  let isUrgent = false;
  const look = async () => {
    const [front = 0] = await properties.read(root, '_NET_ACTIVE_WINDOW');
    const isFull =
      front !== 0 && (await properties.lists(front, '_NET_WM_STATE', '_NET_WM_STATE_FULLSCREEN'));
    if (isFull === isUrgent) return;
    isUrgent = isFull;
    const type = isFull ? '_KDE_NET_WM_WINDOW_TYPE_CRITICAL_NOTIFICATION' : '_NET_WM_WINDOW_TYPE_NORMAL';
    await properties.write(id, '_NET_WM_WINDOW_TYPE', 'ATOM', [type]);
    // A new type takes effect with the next change of the level.
    await keepAbove(window, false);
    await keepAbove(window, true);
  };
  hearWindow(connection, id, (event) => {
    // These tell which window is in front, and the order of all, which changes as one fills the screen.
    if (kindOf(event) === PROPERTY_NOTIFY && event.readUInt32LE(4) === root) look().catch(() => {});
  });
  await look();
}
