import type { AppWindow } from '../../desktop-runtime/contract/windows.ts';
import { reportDesktopEdgeFailure } from '../../foundation/errors/edgeFailures.ts';
import type { HostCore } from '../../main-core/hostCore.ts';
import type { HostArea } from '../hostArea.ts';
import type { QuickChatArea, QuickChatAreaDeps } from './quick-chat/area.ts';
import type { CoordinatorNews, MenubarTrayArea, TrayAreaDeps } from './tray/area.ts';
import type { MainWindowAttachments } from './windows/attachMainWindow.ts';

export interface WaysBackDeps extends QuickChatAreaDeps, Omit<TrayAreaDeps, 'takeEarlierNews'> {
  core: HostCore;
}

export interface WaysBack extends HostArea {
  /** Nobody looks for them while the app starts. */
  begin(): Promise<void>;
  closing: NonNullable<MainWindowAttachments['closing']>;
}

/** How the user reaches the app when its window is away: the tray, and the keys that bring up Quick Chat. */
export function createWaysBack(deps: WaysBackDeps): WaysBack {
  const { core } = deps;
  let quickChat: QuickChatArea | null = null;
  let tray: MenubarTrayArea | null = null;
  let isOver = false;
  /** The tray comes later, and must not miss who the user's Bots are. */
  const earlier: CoordinatorNews[] = [];
  const stopKeeping = deps.box.onCoordinatorReport((...news) => void earlier.push(news));

  return {
    name: 'ways-back',
    handlers: [],
    async begin() {
      try {
        const [{ createQuickChatArea }, { createTrayArea }] = await Promise.all([
          import('./quick-chat/area.ts'),
          import('./tray/area.ts'),
        ]);
        if (isOver) return;
        quickChat = createQuickChatArea(deps);
        tray = createTrayArea({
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
    closing: {
      // Closed, a window would be gone for good where no panel shows the tray and another program holds the keys.
      intercepts: () => quickChat?.holdsKeys() === true || tray?.isShown() === true,
      take(window: AppWindow) {
        // To the user it is closed all the same: what was typed is stored, and a call ends.
        core.emitToPage(window.page, 'close-began', {});
        window.hide();
      },
    },
    dispose() {
      isOver = true;
      stopKeeping();
      quickChat?.dispose?.();
      tray?.dispose?.();
    },
  };
}
