import type { AppWindow } from '../../../desktop-runtime/contract/windows.ts';
import { createListeners, type Stop } from '../../../foundation/ports/listeners.ts';
import { createDelayPolicy } from '../../../foundation/timing/delay.ts';
import { createTimerSlot } from '../../../foundation/timing/timerSlot.ts';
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
  /** Like `open`, but tries again until the desktop allows it. */
  openFromNotice(agentId: string, taskId: string | null): void;
  playChime(): void;
  onFocused(fn: () => void): Stop;
}

export interface ChatWindowsParts {
  core: Pick<HostCore, 'mainWindows' | 'emitToPage' | 'clock'>;
  popouts: PopoutWindows;
  viewedAgents: Pick<ViewedAgents, 'shownIn' | 'noteAttentionMoved'>;
  idle: DesktopIdleMonitor;
}

/**
 * GNOME keeps its list of notices open behind a press on one of them, and brings no window forward until the list is
 * closed. Meanwhile, another chat may keep the focus that it had.
 */
const REFUSED = { againMs: 400, times: 50 };

export function createChatWindows(
  parts: ChatWindowsParts,
): ChatWindows & { watch(window: AppWindow | null): void } {
  const { core, popouts, viewedAgents, idle } = parts;
  const focused = createListeners();
  const windows = () =>
    [core.mainWindows.current(), ...popouts.windows()].filter((window) => window?.isGone === false);
  idle.onChange(viewedAgents.noteAttentionMoved);

  const open = (agentId: string, taskId?: string | null) => {
    const window = popouts.focusWindowFor(agentId);
    if (window) core.emitToPage(window.page, 'focus-agent', { id: agentId, ...(taskId && { taskId }) });
    else popouts.openForAgent(agentId, { taskId });
    return window;
  };
  const refused = createTimerSlot();
  const insist = (agentId: string, wanted: AppWindow | null, times: number) =>
    refused.arm(
      createDelayPolicy({ name: 'tamb-refused-focus', delayMs: REFUSED.againMs, clock: core.clock }).arm(
        () => {
          refused.fired();
          if (times === 0 || wanted?.state.isFocused) return;
          insist(agentId, popouts.focusWindowFor(agentId), times - 1);
        },
      ),
    );

  return {
    watch(window) {
      if (!window) return;
      idle.observeInput(window.page);
      window.on('blurred', viewedAgents.noteAttentionMoved);
      // A window that closes may get the focus once more.
      window.on('closed', viewedAgents.noteAttentionMoved);
      window.on('focused', () => {
        // It is the wanted one, or the user has gone on to another.
        refused.clear();
        popouts.noteFocused(window);
        viewedAgents.noteAttentionMoved();
        focused.tell();
      });
    },
    onScreen() {
      const window = windows().find((candidate) => candidate?.state.isFocused);
      return window && !idle.isLocked() ? viewedAgents.shownIn(window.page) : null;
    },
    open,
    openFromNotice(agentId, taskId) {
      insist(agentId, open(agentId, taskId), REFUSED.times);
    },
    playChime() {
      const [window] = windows();
      if (window) core.emitToPage(window.page, 'notification-chime', {});
    },
    onFocused: focused.add,
  };
}
