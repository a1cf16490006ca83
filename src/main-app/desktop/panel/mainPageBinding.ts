import type { AppWindow } from '../../../desktop-runtime/contract/windows.ts';
import type { Stop } from '../../../foundation/ports/listeners.ts';

/** The main window's page, from the moment at which it listens until its document goes. */
export interface MainPageBinding {
  bind(): void;
  bound(): AppWindow | null;
  release(): void;
}

export function createMainPageBinding(getMainWindow: () => AppWindow | null): MainPageBinding {
  let binding: { window: AppWindow; stops: Stop[] } | null = null;
  const release = () => {
    for (const stop of binding?.stops ?? []) stop();
    binding = null;
  };
  return {
    bind() {
      const window = getMainWindow();
      if (!window || window.isGone || binding?.window === window) return;
      release();
      const { page } = window;
      binding = {
        window,
        stops: [
          page.onNavigation(({ phase, leavesDocument }) => {
            if (phase === 'committed' && leavesDocument) release();
          }),
          page.onProcessGone(release),
          window.on('closed', release),
        ],
      };
    },
    bound: () =>
      binding && !binding.window.isGone && binding.window === getMainWindow() ? binding.window : null,
    release,
  };
}
