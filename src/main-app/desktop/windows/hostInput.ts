import type { Facts } from '../../../desktop-runtime/contract/facts.ts';
import type { KeyInput } from '../../../desktop-runtime/contract/pages.ts';
import type { AppWindow } from '../../../desktop-runtime/contract/windows.ts';
import { type WindowShortcut, windowShortcutOf, type ZoomDirection, zoomDirectionOf } from './keyChords.ts';
import { zoomPage } from './pageZoom.ts';

export interface HostInputHost {
  platform: Facts['platform'];
  getMainWindow(): AppWindow | null;
  emitZoomFactorChanged(factor: number, window: AppWindow): void;
  reloadDocument(window: AppWindow): void;
  canUseDevTools(): boolean;
  shouldCloseOpenDevTools(): boolean;
  quitApp(): void;
}

/** Keys that the host takes before the page sees them. Without a window, they are the main window's. */
export interface HostInputRouter {
  applyHostZoom(direction: ZoomDirection, window?: AppWindow): void;
  applyWindowShortcut(action: WindowShortcut, window?: AppWindow): void;
  attachChordForwarding(window: AppWindow): void;
  enforceDevToolsGate(): void;
  /** True when the host has handled the input. */
  routeHostInput(key: KeyInput, window?: AppWindow): boolean;
}

export function createHostInputRouter(host: HostInputHost): HostInputRouter {
  const present = (window = host.getMainWindow()) => (window && !window.isGone ? window : null);

  const applyHostZoom: HostInputRouter['applyHostZoom'] = (direction, pressedIn) => {
    const window = present(pressedIn);
    if (!window) return;
    zoomPage(window.page, direction);
    host.emitZoomFactorChanged(window.page.zoom, window);
  };

  const toggleTools = ({ page: { tools } }: AppWindow) => {
    if (!tools || !host.canUseDevTools()) return;
    if (tools.isOpen) tools.close();
    else tools.open();
  };

  const applyWindowShortcut: HostInputRouter['applyWindowShortcut'] = (action, pressedIn) => {
    const window = present(pressedIn);
    if (action === 'quit') host.quitApp();
    else if (!window) return;
    else if (action === 'reload') host.reloadDocument(window);
    else if (action === 'fullscreen') window.setFullScreen(!window.state.isFullScreen);
    else toggleTools(window);
  };

  const routeHostInput: HostInputRouter['routeHostInput'] = (key, pressedIn) => {
    const direction = zoomDirectionOf(key, host.platform);
    if (direction) {
      applyHostZoom(direction, pressedIn);
      return true;
    }
    const action = windowShortcutOf(key, host.platform);
    if (action) applyWindowShortcut(action, pressedIn);
    return action !== null;
  };

  return {
    applyHostZoom,
    applyWindowShortcut,
    attachChordForwarding: (window) => void window.page.judgeKey((key) => routeHostInput(key, window)),
    enforceDevToolsGate() {
      const tools = present()?.page.tools;
      if (tools?.isOpen && host.shouldCloseOpenDevTools()) tools.close();
    },
    routeHostInput,
  };
}
