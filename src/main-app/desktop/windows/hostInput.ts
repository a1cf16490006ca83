import type { Facts } from '../../../desktop-runtime/contract/facts.ts';
import type { KeyInput, Page } from '../../../desktop-runtime/contract/pages.ts';
import type { AppWindow } from '../../../desktop-runtime/contract/windows.ts';
import { clamp } from '../../../foundation/clamp.ts';
import { type WindowShortcut, windowShortcutOf, type ZoomDirection, zoomDirectionOf } from './keyChords.ts';

const ZOOM_STEP = 0.1;
const ZOOM_RANGE = { least: 0.5, most: 2 };

export interface HostInputHost {
  platform: Facts['platform'];
  getMainWindow(): AppWindow | null;
  emitZoomFactorChanged(factor: number): void;
  reloadMainWindowDocument(): void;
  canUseDevTools(): boolean;
  shouldCloseOpenDevTools(): boolean;
  quitApp(): void;
}

/** Keys that the host takes before the page sees them. */
export interface HostInputRouter {
  applyHostZoom(direction: ZoomDirection): void;
  applyWindowShortcut(action: WindowShortcut): void;
  attachChordForwarding(page: Page): void;
  enforceDevToolsGate(): void;
  /** True when the host has handled the input. */
  routeHostInput(key: KeyInput): boolean;
}

export function createHostInputRouter(host: HostInputHost): HostInputRouter {
  const mainWindow = () => {
    const window = host.getMainWindow();
    return window && !window.isGone ? window : null;
  };

  const applyHostZoom = (direction: ZoomDirection) => {
    const page = mainWindow()?.page;
    if (!page) return;
    const change = direction === 'in' ? ZOOM_STEP : -ZOOM_STEP;
    const wanted = direction === 'reset' ? 1 : page.zoom + change;
    page.setZoom(Math.round(clamp(wanted, ZOOM_RANGE.least, ZOOM_RANGE.most) * 100) / 100);
    host.emitZoomFactorChanged(page.zoom);
  };

  const toggleTools = ({ page: { tools } }: AppWindow) => {
    if (!tools || !host.canUseDevTools()) return;
    if (tools.isOpen) tools.close();
    else tools.open();
  };

  const applyWindowShortcut = (action: WindowShortcut) => {
    const window = mainWindow();
    if (action === 'quit') host.quitApp();
    else if (!window) return;
    else if (action === 'reload') host.reloadMainWindowDocument();
    else if (action === 'fullscreen') window.setFullScreen(!window.state.isFullScreen);
    else toggleTools(window);
  };

  const routeHostInput = (key: KeyInput) => {
    const direction = zoomDirectionOf(key, host.platform);
    if (direction) {
      applyHostZoom(direction);
      return true;
    }
    const action = windowShortcutOf(key, host.platform);
    if (action) applyWindowShortcut(action);
    return action !== null;
  };

  return {
    applyHostZoom,
    applyWindowShortcut,
    attachChordForwarding: (page) => void page.judgeKey(routeHostInput),
    enforceDevToolsGate() {
      const tools = mainWindow()?.page.tools;
      if (tools?.isOpen && host.shouldCloseOpenDevTools()) tools.close();
    },
    routeHostInput,
  };
}
