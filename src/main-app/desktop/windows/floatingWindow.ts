import type { DesktopRuntime } from '../../../desktop-runtime/contract/desktopRuntime.ts';
import type { Sender } from '../../../desktop-runtime/contract/channels.ts';
import type { Rect } from '../../../desktop-runtime/contract/values.ts';
import type { AppWindow } from '../../../desktop-runtime/contract/windows.ts';
import { type AppDocument, appDocumentUrl, isAppAddress } from '../../../main-core/windows/appAddresses.ts';
import { guardTambMainWindowNavigation } from '../../../main-core/windows/navigationGuard.ts';

export interface FloatingWindowOptions {
  document: AppDocument;
  bridge: string;
  background: string;
  content: Rect;
  level: 'floating' | 'screen-saver';
  onLoadFailed(error: unknown): void;
}

/** Opens a window without a frame, out of sight. It stays above others, on each workspace. */
export function openFloatingWindow(
  { facts, windows }: Pick<DesktopRuntime, 'facts' | 'windows'>,
  { document, bridge, level, onLoadFailed, ...look }: FloatingWindowOptions,
): AppWindow {
  const window = windows.open({
    ...look,
    title: facts.appName,
    frame: 'plain',
    // In effect no minimum: one in the present scale would keep the window too large once the user chooses a smaller
    // one.
    minimum: { width: 1, height: 1 },
    isOnTaskbar: false,
    isAlwaysOnTop: true,
    isShown: false,
    page: { bridge },
  });
  window.floating?.setLevel(level);
  window.floating?.showOnAllWorkspaces();
  // Its page leads nowhere.
  guardTambMainWindowNavigation(window.page, () => {});
  window.page.load(appDocumentUrl(document)).catch(onLoadFailed);
  return window;
}

/** Whether the window's own page speaks, and no frame in it. */
export const isPageOf = (window: AppWindow | null | undefined, { page, frame }: Sender): boolean =>
  page === window?.page && frame.isTop && isAppAddress(frame.url);
