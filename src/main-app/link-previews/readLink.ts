import type { LinkImageMode, LinkMetadata } from '../../contracts/host/linkMetadata.ts';
import { attemptSync } from '../../foundation/attemptSync.ts';
import type { Clock } from '../../foundation/clock.ts';
import { TambDomainError } from '../../foundation/errors/domainError.ts';
import type { AccountScope } from '../../foundation/model/accounts/accountScope.ts';
import { mayReadBeforeHover } from '../../foundation/model/links/previewHosts.ts';
import { titledLinkOf } from '../../foundation/model/links/titledLinks.ts';
import { DAY_MS, HOUR_MS } from '../../foundation/timing/durations.ts';
import type { FetchResource } from '../link-fetch/followRedirects.ts';
import { parseSafeLinkPreviewUrl } from '../link-fetch/publicUrl.ts';
import { type CacheEntry, cacheFileOf } from './cacheFile.ts';
import { isLasting } from './fetchFailures.ts';
import { type PreviewCache, resultOf } from './previewCache.ts';
import { type PageRead, readLinkPage } from './readLinkPage.ts';
import type { ResolveTitle } from './titleResolver.ts';

export interface LinkRequest {
  cacheDir: string;
  url: string;
  accountScope: AccountScope | undefined;
  image?: LinkImageMode | undefined;
  /** Nobody has pointed at the link yet: only its title is wanted, and most sites aren't asked. */
  beforeHover?: boolean | undefined;
}

export interface LinkReaderDeps {
  fetchResource: FetchResource;
  resolveTitle: ResolveTitle;
  cache: PreviewCache;
  clock: Clock;
  log: ((line: string) => void) | undefined;
}

/** The site may answer next time, so nothing is kept. */
export class LinkUnreachable extends TambDomainError {
  override name = 'LinkUnreachable';
}

const FRESH_MS = { page: DAY_MS, nothing: HOUR_MS, titled: HOUR_MS / 4 };
/** The picture may only have been slow that day. */
const RETRY_PICTURE_MS = HOUR_MS;
const SERVE_STALE_MS = 14 * DAY_MS;

const hasContent = (metadata: LinkMetadata | null): metadata is LinkMetadata =>
  Boolean(metadata?.title || metadata?.description || metadata?.imageDataUrl);

const contentOf = (page: PageRead) =>
  page.kind === 'read' && hasContent(page.metadata) ? page.metadata : null;

const titledMetadata = ({ href, hostname }: URL, title: string, fetchedAt: number): LinkMetadata => ({
  url: href,
  canonicalUrl: href,
  hostname,
  title,
  description: '',
  siteName: '',
  imageDataUrl: null,
  faviconDataUrl: null,
  fetchedAt,
});

/** Tries the cache, the link's owner and the page, in that order. */
export async function readLink(
  { fetchResource, resolveTitle, cache, clock, log }: LinkReaderDeps,
  { cacheDir, url: text, accountScope, image: mode = 'source', beforeHover }: LinkRequest,
  isStillBeforeHover: () => boolean,
): Promise<LinkMetadata | null> {
  const parsed = attemptSync(() => parseSafeLinkPreviewUrl(text));
  if (!parsed.ok) return null;
  const url = parsed.value;
  const titled = titledLinkOf(url);
  const path = cacheFileOf(cacheDir, accountScope, url);
  // An entry from the future was written under a wrong clock, and must not stay fresh until then.
  const isYounger = (entry: CacheEntry, ageMs: number) => Math.abs(clock.now() - entry.settledAt) <= ageMs;
  const settle = async (metadata: LinkMetadata | null) => resultOf(await cache.settle(path, metadata), mode);
  const readWholePage = async () => {
    const page = await readLinkPage(url, fetchResource, { clock });
    if (page.kind === 'read' && page.imageMiss) log?.(`[tamb] link preview without image: ${page.imageMiss}`);
    return page;
  };

  const entry = await cache.read(path, mode);
  if (
    entry &&
    isYounger(entry, FRESH_MS[titled ? 'titled' : hasContent(entry.metadata) ? 'page' : 'nothing'])
  ) {
    const known = resultOf(entry, mode);
    // The page of a titled link would give the title of a sign-in page.
    const isDue = !beforeHover && !titled && !known?.imageDataUrl && !isYounger(entry, RETRY_PICTURE_MS);
    const newer = isDue ? contentOf(await readWholePage()) : null;
    return newer ? settle(newer) : known;
  }

  const [owners] = await Promise.allSettled([
    titled && resolveTitle(titled, { accountScope, isStillBeforeHover }),
  ]);
  if (owners.status === 'fulfilled' && owners.value)
    return settle(titledMetadata(url, owners.value, clock.now()));

  if (beforeHover) {
    if (owners.status === 'rejected') throw owners.reason;
    if (titled || !mayReadBeforeHover(url)) return null;
    return contentOf(await readLinkPage(url, fetchResource, { isTitleOnly: true, clock }));
  }

  const page = await readWholePage();
  const content = contentOf(page);
  if (content) return settle(content);
  if (owners.status === 'rejected') throw owners.reason;
  if (page.kind === 'gated' && !titled) return null;
  const older = await cache.read(path, mode);
  const olderResult = older && isYounger(older, SERVE_STALE_MS) ? resultOf(older, mode) : null;
  if (hasContent(olderResult)) return olderResult;
  if (page.kind === 'unreachable' && !isLasting(page.cause))
    throw new LinkUnreachable(`The linked page can't be reached: ${page.reason}.`, { cause: page.cause });
  return settle(page.kind === 'read' ? page.metadata : null);
}
