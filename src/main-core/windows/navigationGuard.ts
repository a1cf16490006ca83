import type { NavigationRequest, Page } from '../../desktop-runtime/contract/pages.ts';
import { contentIn } from '../../foundation/frames/contentFrames.ts';
import { isAppAddress, isSameDocument } from './appAddresses.ts';

type Verdict = 'goes ahead' | 'refused' | 'goes outside';

/** Keeps an app window on the app's document. What the user wants to see elsewhere opens in the system's browser. */
export function guardTambMainWindowNavigation(
  page: Pick<Page, 'url' | 'judgeNavigation' | 'judgeNewWindow'>,
  openExternalUrl: (url: string) => void,
): void {
  page.judgeNewWindow(openExternalUrl);
  page.judgeNavigation((request) => {
    const verdict = request.isMainFrame ? judgeMainFrame(request, page.url) : judgeSubframe(request);
    if (verdict === 'goes outside') openExternalUrl(request.url);
    return verdict === 'goes ahead';
  });
}

const judgeMainFrame = ({ url }: NavigationRequest, current: string): Verdict =>
  isAppAddress(current) && isSameDocument(url, current) ? 'goes ahead' : 'goes outside';

function judgeSubframe({ url, frameUrl }: NavigationRequest): Verdict {
  if (isAppAddress(url)) return 'refused';
  // Content that navigates elsewhere would pass for what the page has put there.
  if (contentIn(frameUrl)) return isSameDocument(url, frameUrl) ? 'goes ahead' : 'refused';
  if (contentIn(url)) return 'goes ahead';
  // Texts that the page itself has put into a frame may hold links.
  return frameUrl === 'about:srcdoc' ? 'goes outside' : 'refused';
}
