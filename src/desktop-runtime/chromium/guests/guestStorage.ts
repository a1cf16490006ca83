import { ignoreDevToolsError, type Session } from '../browser/devtools.ts';
import type { LiveTarget } from '../pages/liveTarget.ts';

/** What guests have stored. It would last as long as their window's document, and so outlive an account. */
export interface GuestStorage {
  follow(guest: LiveTarget): void;
  /** Any page of the app can ask for it; without one, no document is left that held any. */
  clear(browser: Session, page: Session | undefined): Promise<void>;
}

export function createGuestStorage(): GuestStorage {
  const keys = new Set<string>();
  const asking = new Set<Promise<unknown>>();

  const noteKeys = ({ session }: Pick<LiveTarget, 'session'>) =>
    session.on('Page.frameNavigated', ({ frame }) => {
      const asked = session
        .send('Storage.getStorageKeyForFrame', { frameId: frame.id })
        // An error page has none.
        .then(({ storageKey }) => keys.add(storageKey), ignoreDevToolsError)
        .finally(() => asking.delete(asked));
      asking.add(asked);
    });

  return {
    follow(guest) {
      noteKeys(guest);
      guest.onRemoteFrame(noteKeys);
    },
    async clear(browser, page) {
      await Promise.all(asking);
      const clearKey = async (storageKey: string) => {
        await page?.send('Storage.clearDataForStorageKey', { storageKey, storageTypes: 'all' });
        keys.delete(storageKey);
      };
      await Promise.all([
        ...Array.from(keys, clearKey),
        browser.send('Storage.clearCookies'),
        page?.send('Network.clearBrowserCache'),
      ]);
    },
  };
}
