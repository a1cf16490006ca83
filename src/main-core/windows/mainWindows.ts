import type { AppWindow } from '../../desktop-runtime/contract/windows.ts';
import { createListeners, type Stop } from '../../foundation/ports/listeners.ts';
import type { DeepLinkIntake } from '../deeplink/intake.ts';
import { guardTambMainWindowNavigation } from './navigationGuard.ts';
import type { TrustedPages } from './trustedPages.ts';

export interface OpenMainWindow {
  isHidden: boolean;
  /** Called right before the document loads, so that nothing of it is missed. */
  beforeLoad?(window: AppWindow): void;
}

/** There is at most one main window at a time. */
export interface MainWindows {
  current(): AppWindow | null;
  onChanged(fn: (window: AppWindow | null) => void): Stop;
  open(options: OpenMainWindow): AppWindow;
}

export interface MainWindowsParts {
  construct(options: { isShown: boolean }): AppWindow;
  documentUrl: string;
  pages: Pick<TrustedPages, 'admit'>;
  links: Pick<DeepLinkIntake, 'watchRenderer' | 'markRendererNotReady'>;
  /** What opens the addresses that the page leads to. */
  linksOf(window: AppWindow): (url: string) => void;
}

export function createMainWindows(parts: MainWindowsParts): MainWindows {
  const { construct, documentUrl, pages, links, linksOf } = parts;
  const changed = createListeners<[AppWindow | null]>();
  let current: AppWindow | null = null;
  const change = (next: AppWindow | null) => {
    current = next;
    changed.tell(next);
  };

  return {
    current: () => current,
    onChanged: changed.add,
    open({ isHidden, beforeLoad }) {
      const window = construct({ isShown: !isHidden });
      const { page } = window;
      pages.admit(window, { role: 'main' });
      guardTambMainWindowNavigation(page, linksOf(window));
      links.watchRenderer(page);
      window.on('closed', () => {
        links.markRendererNotReady();
        if (current === window) change(null);
      });
      change(window);
      beforeLoad?.(window);
      // A failed load is heard by the watches.
      page.load(documentUrl).catch(() => {});
      return window;
    },
  };
}
