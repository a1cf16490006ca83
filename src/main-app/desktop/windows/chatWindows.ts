import type { AppWindow } from '../../../desktop-runtime/contract/windows.ts';
import { createListeners, type Stop } from '../../../foundation/ports/listeners.ts';
import type { HostCore } from '../../../main-core/hostCore.ts';
import type { DesktopIdleMonitor } from '../presence/idleMonitor.ts';
import type { ShownChat, ViewedAgents } from '../presence/viewedAgents.ts';
import type { PopoutWindows } from './popoutWindows.ts';

/** The main window and the pop-outs, as the places where the user meets their Bots. */
export interface ChatWindows {
  /** The chat of the window that has the focus. */
  onScreen(): ShownChat | null;
  /** Brings the chat forward, in its own window if the user had it there last. */
  open(agentId: string, taskId?: string | null): void;
  playChime(): void;
  onFocused(fn: () => void): Stop;
}

export interface ChatWindowsParts {
  core: Pick<HostCore, 'mainWindows' | 'emitToPage'>;
  popouts: PopoutWindows;
  viewedAgents: Pick<ViewedAgents, 'shownIn' | 'noteAttentionMoved'>;
  idle: DesktopIdleMonitor;
}

export function createChatWindows(
  parts: ChatWindowsParts,
): ChatWindows & { watch(window: AppWindow | null): void } {
  const { core, popouts, viewedAgents, idle } = parts;
  const focused = createListeners();
  const windows = () =>
    [core.mainWindows.current(), ...popouts.windows()].filter((window) => window?.isGone === false);
  idle.onChange(viewedAgents.noteAttentionMoved);

  return {
    watch(window) {
      if (!window) return;
      idle.observeInput(window.page);
      window.on('blurred', viewedAgents.noteAttentionMoved);
      // A window that closes may get the focus once more.
      window.on('closed', viewedAgents.noteAttentionMoved);
      window.on('focused', () => {
        popouts.noteFocused(window);
        viewedAgents.noteAttentionMoved();
        focused.tell();
      });
    },
    onScreen() {
      const window = windows().find((candidate) => candidate?.state.isFocused);
      return window && !idle.isLocked() ? viewedAgents.shownIn(window.page) : null;
    },
    open(agentId, taskId) {
      const window = popouts.focusWindowFor(agentId);
      if (window) core.emitToPage(window.page, 'focus-agent', { id: agentId, ...(taskId && { taskId }) });
      else popouts.openForAgent(agentId, { taskId });
    },
    playChime() {
      const [window] = windows();
      if (window) core.emitToPage(window.page, 'notification-chime', {});
    },
    onFocused: focused.add,
  };
}
