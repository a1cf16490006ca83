import { PROFILE_PHOTO_MAX_BYTES } from '../../../contracts/host/methods/accounts.ts';
import { isLoopbackHostname } from '../../../foundation/validate/webUrl.ts';
import { sniffImageMime } from '../../../foundation/images/imageType.ts';
import { readBodyWithCap } from './cappedBody.ts';
import { reportReadingFailure } from './reportFailure.ts';

/** The list of accounts waits for its pictures. */
const TIMEOUT_MS = 5000;

/** The picture at an address never changes. */
const dataUrls = new Map<string, string>();

export interface AvatarOptions {
  /** Tried first. */
  preferredUrl?: string;
  fetch: typeof globalThis.fetch;
}

/** The picture itself, since a page may not load it from elsewhere. Null when there is none to be had. */
export async function resolveMivrenAvatarDataUrl(
  profileUrl: string | null,
  { preferredUrl = '', fetch }: AvatarOptions,
): Promise<string | null> {
  for (const url of [preferredUrl.trim(), profileUrl?.trim() ?? '']) {
    const dataUrl = url && (dataUrls.get(url) ?? (await loadDataUrl(url, fetch)));
    if (!dataUrl) continue;
    dataUrls.set(url, dataUrl);
    return dataUrl;
  }
  return null;
}

async function loadDataUrl(address: string, fetch: typeof globalThis.fetch): Promise<string | null> {
  const url = URL.parse(address);
  if (!url || !isAccepted(url)) return null;
  try {
    const response = await fetch(url, { signal: AbortSignal.timeout(TIMEOUT_MS) });
    const bytes = response.ok ? await readBodyWithCap(response, PROFILE_PHOTO_MAX_BYTES) : null;
    const type = bytes && sniffImageMime(bytes);
    // Pages draw no SVG but the app's own.
    return type && type !== 'image/svg+xml' ? `data:${type};base64,${bytes.toBase64()}` : null;
  } catch (error) {
    reportReadingFailure('avatar-fetch', error);
    return null;
  }
}

/** A developer's own backend serves its pictures without a certificate. */
const isAccepted = ({ protocol, hostname }: URL): boolean =>
  protocol === 'https:' || (protocol === 'http:' && isLoopbackHostname(hostname));
