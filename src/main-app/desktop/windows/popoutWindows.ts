import type { Point } from '../../../desktop-runtime/contract/values.ts';
import type { AppWindow } from '../../../desktop-runtime/contract/windows.ts';

/** Where a new window stands, and the thread that it shows at first. */
export interface PopoutOpening {
  at?: Point | undefined;
  taskId?: string | null | undefined;
}

export interface PopoutWindows {
  openForAgent(agentId: string | null | undefined, opening?: PopoutOpening): void;
  windows(): AppWindow[];
  agentOf(window: AppWindow): string | null;
  noteFocused(window: AppWindow): void;
  /** Brings forward the window in which the user last had this Bot; null when none is open. */
  focusWindowFor(agentId: string): AppWindow | null;
}

export interface PopoutWindowsParts {
  createPopoutWindow(agentId: string, opening: PopoutOpening): AppWindow;
  getMainWindow(): AppWindow | null;
}

/** The chats that have a window of their own, one for each Bot. */
export function createPopoutWindows({
  createPopoutWindow,
  getMainWindow,
}: PopoutWindowsParts): PopoutWindows {
  const open = new Map<string, AppWindow>();
  const focusedAt = new WeakMap<AppWindow, number>();
  let focusCount = 0;

  const liveFor = (agentId: string) => {
    const window = open.get(agentId);
    return window && !window.isGone ? window : null;
  };
  const bringForward = (window: AppWindow) => {
    if (window.state.isMinimized) window.restore();
    window.show();
    window.focus();
  };

  return {
    openForAgent(agentId, opening = {}) {
      if (!agentId) return;
      const present = liveFor(agentId);
      if (present) return bringForward(present);
      const window = createPopoutWindow(agentId, opening);
      open.set(agentId, window);
      window.on('closed', () => {
        if (open.get(agentId) === window) open.delete(agentId);
      });
    },
    windows: () => Array.from(open.values()).filter((window) => !window.isGone),
    agentOf: (window) => Array.from(open).find(([, candidate]) => candidate === window)?.[0] ?? null,
    noteFocused: (window) => void focusedAt.set(window, ++focusCount),
    focusWindowFor(agentId) {
      const main = getMainWindow();
      const rank = (window: AppWindow) => focusedAt.get(window) ?? 0;
      const [latest] = [main, liveFor(agentId)]
        .filter((window) => window !== null && !window.isGone)
        .sort((one, other) => rank(other!) - rank(one!));
      if (!latest) return null;
      bringForward(latest);
      return latest;
    },
  };
}
