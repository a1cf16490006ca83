import type { AppWindow } from '../../desktop-runtime/contract/windows.ts';
import { reportDesktopEdgeFailure } from '../../foundation/errors/edgeFailures.ts';
import { createDelayPolicy } from '../../foundation/timing/delay.ts';
import { createTimerSlot } from '../../foundation/timing/timerSlot.ts';
import type { HostCore } from '../../main-core/hostCore.ts';
import { mayHaveQuickChat } from '../../main-core/windows/quickChatFile.ts';
import type { HostArea } from '../hostArea.ts';
import type { StartedQuickChat, QuickChatDeps } from './quick-chat/startQuickChat.ts';
import type { CoordinatorNews, StartedTray, TrayDeps } from './tray/startTray.ts';
import type { MainWindowAttachments } from './windows/attachMainWindow.ts';

export interface WaysBackDeps extends QuickChatDeps, Omit<TrayDeps, 'takeEarlierNews'> {
  core: HostCore;
  isBotMounted(): boolean;
  isBotExpected(): boolean;
}

/** Longer than a busy computer needs to bring up what is switched on. */
const EXPECTED_MS = 20_000;

export interface WaysBack extends HostArea {
  /** Nobody looks for them while the app starts. */
  begin(): Promise<void>;
  /** No Bot stands on the desktop any more, by the user's wish. */
  noteUnmounted(): void;
  /** One of them may have gone by itself. */
  noteLoss(): void;
  closing: NonNullable<MainWindowAttachments['closing']>;
}

/** How the user reaches the app when its window is away: the tray, the keys of Quick Chat, a Bot on the desktop. */
export function createWaysBack(deps: WaysBackDeps): WaysBack {
  const { core } = deps;
  let quickChat: StartedQuickChat | null = null;
  let tray: StartedTray | null = null;
  let isOver = false;
  let isKeptForTray = false;
  let hasGivenUp = false;
  /** The tray comes later, and must not miss who the user's Bots are. */
  const earlier: CoordinatorNews[] = [];
  // Closed, a window would be gone for good where no panel shows the tray and another program holds the keys.
  const isThere = () => quickChat?.holdsKeys() === true || tray?.isShown() === true || deps.isBotMounted();
  /** Quick Chat takes its keys once its page is there, and a Bot comes with the main window's page. */
  const isExpected = () =>
    !hasGivenUp &&
    ((quickChat ? quickChat.wantsKeys() : mayHaveQuickChat(core.folders.userData)) || deps.isBotExpected());

  /** Nobody would find a closed window again, so it goes for good, and the app with the last one. */
  const leaveIfLost = () => {
    const window = core.mainWindows.current();
    if (window && !window.state.isShown && !isThere()) window.close();
  };
  const expecting = createDelayPolicy({ name: 'tamb-ways-back', delayMs: EXPECTED_MS, clock: core.clock });
  const looking = createTimerSlot();
  const lookLater = () =>
    looking.arm(
      expecting.arm(() => {
        looking.fired();
        // A panel may put its icons away while the screen is locked.
        if (isThere() || isKeptForTray || core.mainWindows.current()?.state.isShown) return;
        hasGivenUp = true;
        leaveIfLost();
      }),
    );
  /** Whether the app stays when its window closes. */
  const stays = () => {
    if (isOver) return false;
    isKeptForTray = tray?.isShown() === true;
    if (isThere()) return true;
    if (!isExpected()) return false;
    lookLater();
    return true;
  };
  // A window whose page hangs, or hasn't loaded yet, closes without being asked.
  core.late.outlivesWindows.set(stays);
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
        quickChat = startQuickChat({ ...deps, onRevalidated: lookLater });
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
    // If the window was closed before, it was kept for the Bot alone.
    noteUnmounted: leaveIfLost,
    noteLoss: lookLater,
    closing: {
      intercepts: stays,
      take(window: AppWindow) {
        // To the user it is closed all the same: what was typed is stored, and a call ends.
        core.emitToPage(window.page, 'close-began', {});
        window.hide();
      },
    },
    dispose() {
      isOver = true;
      looking.dispose();
      stopKeeping();
      quickChat?.dispose();
      tray?.dispose();
    },
  };
}
