import type { AppWindow } from '../../../desktop-runtime/contract/windows.ts';
import type { PageEvents } from '../../../main-core/windows/pageEvents.ts';
import type { WindowState } from '../../../contracts/host/methods/windowsAndSettings.ts';

/** The window's state as pages know it. */
export const windowStateOf = ({ state }: AppWindow): WindowState => ({
  isFullscreen: state.isFullScreen,
  isMaximized: state.isMaximized,
});

/** Tells the window's own page, since the others stand in windows of their own. */
export function feedWindowState(window: AppWindow, { emitToPage }: Pick<PageEvents, 'emitToPage'>): void {
  let told = windowStateOf(window);
  const tell = () => {
    const next = windowStateOf(window);
    if (next.isFullscreen === told.isFullscreen && next.isMaximized === told.isMaximized) return;
    told = next;
    emitToPage(window.page, 'window-state-changed', next);
  };
  for (const event of ['maximized', 'unmaximized', 'resized'] as const) window.on(event, tell);
}
