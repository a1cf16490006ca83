import { type Get, type GetOptions, type GetResult, isRedirect } from './boundedGet.ts';
import { fetchPinnedHttps } from './pinnedRequest.ts';
import { LinkPreviewRefusal, parseSafeLinkPreviewUrl } from './publicUrl.ts';

export interface FetchOptions extends Omit<GetOptions, 'userAgent'> {
  mayFollow?: ((target: URL) => boolean) | undefined;
}

export interface FetchResult extends GetResult {
  finalUrl: string;
  redirectUrls: string[];
}

/** The only way by which previews reach the network. */
export type FetchResource = (url: string, options: FetchOptions) => Promise<FetchResult>;

const MOST_REDIRECTS = 5;

/** Every hop meets the same rules as the first address. */
export const followLinkPreviewRedirects =
  ({ userAgent, get = fetchPinnedHttps }: { userAgent: string; get?: Get }): FetchResource =>
  async (text, { mayFollow = () => true, ...options }) => {
    let url = parseSafeLinkPreviewUrl(text);
    const redirectUrls: string[] = [];
    while (redirectUrls.length <= MOST_REDIRECTS) {
      const result = await get(url, { ...options, userAgent });
      const { location } = result.headers;
      if (!isRedirect(result.statusCode) || !location) return { ...result, finalUrl: url.href, redirectUrls };
      url = parseSafeLinkPreviewUrl(URL.parse(location, url)?.href ?? location);
      if (!mayFollow(url))
        throw new LinkPreviewRefusal('Link preview redirect left the hosts this read may reach.');
      redirectUrls.push(url.href);
    }
    throw new LinkPreviewRefusal('Too many redirects while fetching link preview.');
  };
