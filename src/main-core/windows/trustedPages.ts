import type { Channels, Sender } from '../../desktop-runtime/contract/channels.ts';
import type { Page } from '../../desktop-runtime/contract/pages.ts';
import type { Value } from '../../foundation/ports/value.ts';
import type { AppWindow } from '../../desktop-runtime/contract/windows.ts';
import { createListeners, type Stop } from '../../foundation/ports/listeners.ts';
import { isAppAddress } from './appAddresses.ts';

/** What a page of the app is there for. */
export interface AppPage {
  role: 'main' | 'popout' | 'quick-chat';
  agentId?: string;
}

class UntrustedPageError extends Error {
  override name = 'UntrustedPageError';
}

/** Knows the pages that may call the host. */
export interface TrustedPages {
  /** Trusts the window's page until the window has closed. */
  admit(window: AppWindow, as: AppPage): void;
  /** Null for any page or frame but the app's own. */
  getTrustedContents(from: Pick<Sender, 'page' | 'frame'>): AppPage | null;
  assertTrustedRequester(from: Pick<Sender, 'page' | 'frame'>): void;
  isMainWindowRequester(from: Pick<Sender, 'page'>): boolean;
  appWindowOf(page: Page): AppWindow | null;
  broadcast(channel: string, value: Value): void;
  /** The user has no window left. Small ones that the app shows by itself don't count. */
  onLastWindowClosed(fn: () => void): Stop;
}

export function createTrustedPages(channels: Pick<Channels, 'tell'>): TrustedPages {
  const pages = new Map<Page, { window: AppWindow; as: AppPage }>();
  const lastClosed = createListeners();
  const holdsApp = () => Array.from(pages.values()).some(({ as }) => as.role !== 'quick-chat');
  const getTrustedContents: TrustedPages['getTrustedContents'] = ({ page, frame }) =>
    frame.isTop && isAppAddress(frame.url) ? (pages.get(page)?.as ?? null) : null;

  return {
    admit(window, as) {
      pages.set(window.page, { window, as });
      window.on('closed', () => {
        pages.delete(window.page);
        if (as.role !== 'quick-chat' && !holdsApp()) lastClosed.tell();
      });
    },
    getTrustedContents,
    assertTrustedRequester(from) {
      if (!getTrustedContents(from)) throw new UntrustedPageError('This page may not call the app.');
    },
    isMainWindowRequester: ({ page }) => pages.get(page)?.as.role === 'main',
    appWindowOf: (page) => pages.get(page)?.window ?? null,
    broadcast(channel, value) {
      for (const page of pages.keys()) channels.tell(page, channel, value);
    },
    onLastWindowClosed: lastClosed.add,
  };
}
