import type { AppWindow } from '../../desktop-runtime/contract/windows.ts';
import { reportDesktopEdgeFailure } from '../../foundation/errors/edgeFailures.ts';
import type { HostCore } from '../../main-core/hostCore.ts';
import type { HostArea } from '../hostArea.ts';
import type { StartedQuickChat, QuickChatDeps } from './quick-chat/startQuickChat.ts';
import type { CoordinatorNews, StartedTray, TrayDeps } from './tray/startTray.ts';
import type { MainWindowAttachments } from './windows/attachMainWindow.ts';

export interface WaysBackDeps extends QuickChatDeps, Omit<TrayDeps, 'takeEarlierNews'> {
  core: HostCore;
  isBotMounted(): boolean;
}

export interface WaysBack extends HostArea {
  /** Nobody looks for them while the app starts. */
  begin(): Promise<void>;
  /** No Bot stands on the desktop any more, by the user's wish. */
  noteUnmounted(): void;
  closing: NonNullable<MainWindowAttachments['closing']>;
}

/** How the user reaches the app when its window is away: the tray, the keys of Quick Chat, a Bot on the desktop. */
export function createWaysBack(deps: WaysBackDeps): WaysBack {
  const { core } = deps;
  let quickChat: StartedQuickChat | null = null;
  let tray: StartedTray | null = null;
  let isOver = false;
  /** The tray comes later, and must not miss who the user's Bots are. */
  const earlier: CoordinatorNews[] = [];
  // Closed, a window would be gone for good where no panel shows the tray and another program holds the keys.
  const isThere = () => quickChat?.holdsKeys() === true || tray?.isShown() === true || deps.isBotMounted();
  const stopKeeping = deps.box.onCoordinatorReport((...news) => void earlier.push(news));

  return {
    name: 'ways-back',
    handlers: [],
    // The tray follows the account by itself, and Quick Chat keeps nothing for one.
    noteAccountDeparted: null,
    noteTeamChanged: null,
    async begin() {
      try {
        const [{ startQuickChat }, { startTray }] = await Promise.all([
          import('./quick-chat/startQuickChat.ts'),
          import('./tray/startTray.ts'),
        ]);
        if (isOver) return;
        quickChat = startQuickChat(deps);
        tray = startTray({
          ...deps,
          takeEarlierNews() {
            stopKeeping();
            return earlier.splice(0);
          },
        });
      } catch (error) {
        reportDesktopEdgeFailure('ways-back', 'begin', error);
      }
    },
    noteUnmounted() {
      const window = core.mainWindows.current();
      // Closed before, it was kept for the Bot alone.
      if (window && !window.state.isShown && !isThere()) window.close();
    },
    closing: {
      intercepts: isThere,
      take(window: AppWindow) {
        // To the user it is closed all the same: what was typed is stored, and a call ends.
        core.emitToPage(window.page, 'close-began', {});
        window.hide();
      },
    },
    dispose() {
      isOver = true;
      stopKeeping();
      quickChat?.dispose();
      tray?.dispose();
    },
  };
}
