import type { Channels } from '../../../desktop-runtime/contract/channels.ts';
import type { AppWindow } from '../../../desktop-runtime/contract/windows.ts';
import { edgeChannels } from '../../../foundation/edge/declaration.ts';
import type { HostEvents } from '../../contract/mainEdgeEvents.ts';
import type { WindowState } from '../../contract/methods/windowsAndSettings.ts';

const changed: keyof HostEvents = 'window-state-changed';
const CHANNEL = edgeChannels('main').event(changed);

/** As pages know it. */
export const windowStateOf = ({ state }: AppWindow): WindowState => ({
  isFullscreen: state.isFullScreen,
  isMaximized: state.isMaximized,
});

/** Tells the window's own page, since the others stand in windows of their own. */
export function feedWindowState(window: AppWindow, channels: Pick<Channels, 'tell'>): void {
  let told = windowStateOf(window);
  const tell = () => {
    const next = windowStateOf(window);
    if (next.isFullscreen === told.isFullscreen && next.isMaximized === told.isMaximized) return;
    told = next;
    channels.tell(window.page, CHANNEL, { ...next });
  };
  for (const event of ['maximized', 'unmaximized', 'resized'] as const) window.on(event, tell);
}
