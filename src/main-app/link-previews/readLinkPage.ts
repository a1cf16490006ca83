import type { LinkMetadata } from '../../contracts/host/linkMetadata.ts';
import { type Clock, realClock } from '../../foundation/clock.ts';
import { mayReadBeforeHover } from '../../foundation/model/links/previewHosts.ts';
import type { FetchOptions, FetchResource } from '../link-fetch/followRedirects.ts';
import { parseSafeLinkPreviewUrl } from '../link-fetch/publicUrl.ts';
import { type FetchMissReason, isSuccess, missReasonOf, PageStatusFailure } from './fetchFailures.ts';
import { extractPageMetadata, type PageFields } from './pageMetadata.ts';
import { fetchPreviewImageDataUrl, type ImageMiss, MOST_ICON_BYTES, mediaTypeOf } from './previewImage.ts';

export type PageRead =
  | { kind: 'unreachable'; reason: FetchMissReason; cause: unknown }
  /** What answered isn't the page: it asks to sign in, or is no page at all. */
  | { kind: 'gated' }
  | { kind: 'read'; metadata: LinkMetadata; imageMiss: ImageMiss['reason'] | null };

/** The tags that matter stand in the head, so a longer page is cut. */
export const MOST_PAGE_BYTES = 512 * 1024;
const PAGE_TYPES = ['text/html', 'application/xhtml+xml'];

const SIGN_IN_ADDRESS =
  /^(?:accounts?|auth|login|signin|sso)\.|\/(?:log-?in|sign[-_]?in|sso|authorize)(?:[/.]|$)/i;
const BARRIER_TITLE =
  /^(?:(?:sign|log) ?in(?:$| to | ?[|·–:-])|just a moment|access denied|attention required)/i;
const isSignIn = (url: URL) => SIGN_IN_ADDRESS.test(url.hostname + url.pathname);

export async function fetchPreviewPage(
  url: string,
  maxBytes: number,
  fetchResource: FetchResource,
  mayFollow?: FetchOptions['mayFollow'],
) {
  const { statusCode, headers, body, finalUrl, redirectUrls } = await fetchResource(url, {
    maxBytes,
    accept: 'text/html,application/xhtml+xml,application/xml;q=0.9',
    truncateAtByteLimit: true,
    mayFollow,
  });
  if (!isSuccess(statusCode)) throw new PageStatusFailure(statusCode);
  return {
    html: body.toString('utf8'),
    finalUrl: parseSafeLinkPreviewUrl(finalUrl),
    redirectUrls: redirectUrls.map(parseSafeLinkPreviewUrl),
    contentType: headers['content-type'] ?? '',
  };
}

export async function readLinkPage(
  url: URL,
  fetchResource: FetchResource,
  { isTitleOnly = false, clock = realClock }: { isTitleOnly?: boolean; clock?: Clock } = {},
): Promise<PageRead> {
  let page: Awaited<ReturnType<typeof fetchPreviewPage>>;
  try {
    const mayFollow = isTitleOnly ? mayReadBeforeHover : undefined;
    page = await fetchPreviewPage(url.href, MOST_PAGE_BYTES, fetchResource, mayFollow);
  } catch (cause) {
    return { kind: 'unreachable', reason: missReasonOf(cause), cause };
  }
  if (!PAGE_TYPES.includes(mediaTypeOf(page.contentType))) return { kind: 'gated' };
  const fields = extractPageMetadata(page.html, page.finalUrl.href);
  const meetsBarrier = page.redirectUrls.some(isSignIn) || BARRIER_TITLE.test(fields.title);
  if (meetsBarrier && !isSignIn(url)) return { kind: 'gated' };

  const { canonicalUrl, title, description, siteName } = fields;
  const { imageMiss, ...images } = isTitleOnly
    ? { imageDataUrl: null, faviconDataUrl: null, imageMiss: null }
    : await fetchImages(fields, page.finalUrl, fetchResource);
  const texts = {
    url: url.href,
    canonicalUrl,
    title,
    description,
    siteName,
    hostname: page.finalUrl.hostname,
  };
  return { kind: 'read', metadata: { ...texts, ...images, fetchedAt: clock.now() }, imageMiss };
}

export const defaultFaviconUrlOf = (site: URL): string => new URL('/favicon.ico', site).href;

export async function fetchIcon(url: string | null, fetchResource: FetchResource): Promise<string | null> {
  if (url === null) return null;
  const icon = await fetchPreviewImageDataUrl(url, fetchResource, MOST_ICON_BYTES);
  return icon.kind === 'image' ? icon.dataUrl : null;
}

async function fetchImages(fields: PageFields, finalUrl: URL, fetchResource: FetchResource) {
  const { faviconUrl, siteIconUrl } = fields;
  const [image, faviconDataUrl, siteIconDataUrl] = await Promise.all([
    fields.image.kind === 'url' ? fetchPreviewImageDataUrl(fields.image.url, fetchResource) : fields.image,
    fetchIcon(faviconUrl, fetchResource).then(
      (icon) => icon ?? fetchIcon(defaultFaviconUrlOf(finalUrl), fetchResource),
    ),
    fetchIcon(siteIconUrl === faviconUrl ? null : siteIconUrl, fetchResource),
  ]);
  return {
    imageDataUrl: image.kind === 'image' ? image.dataUrl : null,
    faviconDataUrl,
    ...(siteIconDataUrl !== null && { siteIconDataUrl }),
    imageMiss: image.kind === 'miss' ? image.reason : null,
  };
}
