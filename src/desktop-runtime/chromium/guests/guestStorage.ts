import { setTimeout as sleep } from 'node:timers/promises';
import { ignoreDevToolsError, type Session } from '../browser/devtools.ts';
import type { LiveTarget } from '../pages/liveTarget.ts';

/** What guests have stored. It would last as long as their window's document, and so outlive an account. */
export interface GuestStorage {
  follow(guest: LiveTarget): void;
  /** Any page of the app can ask for it; without one, no document is left that held any. */
  clear(browser: Session, page: Session | undefined): Promise<void>;
}

const ASK_AGAIN_MS = 20;
const MOST_QUESTIONS = 100;

/** The page tells of its new document before the browser has taken it over, which until then names the old one's key. */
async function storageKeyOf(session: Session, { id, url }: { id: string; url: string }): Promise<string> {
  const origin = URL.parse(url)?.origin ?? 'null';
  for (let asked = 1; ; asked++) {
    const { storageKey } = await session.send('Storage.getStorageKeyForFrame', { frameId: id });
    if (origin === 'null' || storageKey.startsWith(`${origin}/`) || asked === MOST_QUESTIONS)
      return storageKey;
    await sleep(ASK_AGAIN_MS);
  }
}

export function createGuestStorage(): GuestStorage {
  const keys = new Set<string>();
  const asking = new Set<Promise<unknown>>();

  const noteKeys = ({ session }: Pick<LiveTarget, 'session'>) =>
    session.on('Page.frameNavigated', ({ frame }) => {
      const asked = storageKeyOf(session, frame)
        // An error page has none.
        .then((key) => keys.add(key), ignoreDevToolsError)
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
