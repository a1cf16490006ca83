import { ignoreDevToolsError } from '../browser/devtools.ts';
import type { PageHandle } from './pageHandle.ts';

/** Finds the app page that a frame belongs to. Frames inside another site's frame belong to none. */
export function createPageFinder(pages: () => PageHandle[]): (frameId: string) => Promise<PageHandle | null> {
  const find = (frameId: string) => pages().find(({ target }) => target?.frames.holderOf(frameId)) ?? null;
  return async (frameId) => {
    const known = find(frameId);
    if (known) return known;
    // A request may overtake the news of its frame, but not an answer that the page gives after that news.
    const ask = async ({ target }: PageHandle) => {
      await target?.session.send('Page.getFrameTree').catch(ignoreDevToolsError);
    };
    await Promise.all(pages().map(ask));
    return find(frameId);
  };
}
