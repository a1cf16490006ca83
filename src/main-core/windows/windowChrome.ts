import type { Facts } from '../../desktop-runtime/contract/facts.ts';
import type { WindowOptions } from '../../desktop-runtime/contract/windows.ts';

/** On Linux the window manager draws the frame; elsewhere the page has a title bar of its own. */
export const windowChromeOptions = (
  platform: Facts['platform'],
  background: string,
): Pick<WindowOptions, 'frame' | 'background'> => ({
  frame: platform === 'linux' ? 'system' : 'plain',
  background,
});
