import { createRetryPolicy } from '../../../foundation/timing/retry.ts';
import { ignoreDevToolsError, type Session } from '../browser/devtools.ts';
import type { LiveTarget } from '../pages/liveTarget.ts';

/** What guests have stored. It would last as long as their window's document, and so outlive an account. */
export interface GuestStorage {
  follow(guest: LiveTarget): void;
  /** `page` can be any page of the app. Without one, no document is left that held any storage. */
  clear(browser: Session, page: Session | undefined): Promise<void>;
}

const MOST_QUESTIONS = 7;
const pauses = createRetryPolicy({
  name: 'guest-storage-key',
  maxAttempts: MOST_QUESTIONS,
  initialDelayMs: 20,
  maxDelayMs: 1000,
  keepEventLoopAliveDuringWaits: true,
});

/**
 * The page tells of its new document before the browser has taken it over. Until then the browser answers for the old
 * one. Null where there is no storage, as for an error page.
 */
async function storageKeyOf(session: Session, frame: { id: string; url: string }): Promise<string | null> {
  const origin = URL.parse(frame.url)?.origin ?? 'null';
  const ask = () =>
    session.send('Storage.getStorageKeyForFrame', { frameId: frame.id }).then(
      ({ storageKey }) => storageKey,
      (error) => {
        ignoreDevToolsError(error);
        return null;
      },
    );
  let key = await ask();
  for (let asked = 1; asked < MOST_QUESTIONS; asked++) {
    if (key !== null && (origin === 'null' || key.startsWith(`${origin}/`))) break;
    await pauses.schedule(asked).elapsed;
    key = await ask();
  }
  return key;
}

export function createGuestStorage(): GuestStorage {
  const keys = new Set<string>();
  const asking = new Set<Promise<unknown>>();

  const noteKeys = ({ session }: Pick<LiveTarget, 'session'>) =>
    session.on('Page.frameNavigated', ({ frame }) => {
      const asked = storageKeyOf(session, frame)
        .then((key) => key !== null && keys.add(key))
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
