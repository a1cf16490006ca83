import type { AppWindow } from '../../../desktop-runtime/contract/windows.ts';
import type { HostCore } from '../../../main-core/hostCore.ts';
import { attachWindowStateEvents } from './windowStateEvents.ts';
import type { BoxArea } from '../../box/area.ts';
import type { DesktopIdleMonitor } from '../presence/idleMonitor.ts';
import { forwardFocus } from './focusForwarding.ts';
import { recoverPage } from './recoverPage.ts';
import { feedWindowState } from './windowStateFeed.ts';

export interface MainWindowAttachments {
  core: HostCore;
  /** Follows whether somebody looks at the app. */
  box: Pick<BoxArea, 'syncWindowFocused'>;
  idle: DesktopIdleMonitor;
  isQuitting(): boolean;
  closeAfterWrites(window: AppWindow): void;
  /** For a window that only hides when it is closed, since something can bring it back. */
  closing?: { intercepts(window: AppWindow): boolean; take(window: AppWindow): void };
}

/** Attaches what lives as long as the main window. */
export function attachMainWindow(window: AppWindow, attachments: MainWindowAttachments): AppWindow {
  const { core, box, idle, isQuitting, closeAfterWrites, closing } = attachments;
  const { windowState, emitToPages } = core;

  window.onCloseAsked((ask) => {
    ask.refuse();
    if (!isQuitting() && closing?.intercepts(window)) closing.take(window);
    else closeAfterWrites(window);
  });
  attachWindowStateEvents(window, windowState);
  feedWindowState(window, core);
  forwardFocus(window, {
    core,
    idle,
    syncWindowFocused: box.syncWindowFocused,
    emitWindowFocus: () => emitToPages('window-focus', {}),
  });
  recoverPage(window, core, isQuitting);
  return window;
}
