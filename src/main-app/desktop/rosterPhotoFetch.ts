import { attemptSync } from '../../foundation/attemptSync.ts';
import type { FetchResource } from '../link-fetch/followRedirects.ts';
import { parseSafeLinkPreviewUrl } from '../link-fetch/publicUrl.ts';
import { type FetchPhoto, PHOTO_MAX_BYTES } from './rosterPhotoCache.ts';

/**
 * A teammate chooses their photo's address. So, like a link in a message, it must not lead to this computer or its
 * network: not by its text, not by what its name resolves to, and not by a redirect.
 */
export function createRosterPhotoFetch(deps: {
  backendUrl: string;
  fetchFromBackend: typeof globalThis.fetch;
  fetchPublic: FetchResource;
}): { mayFetch(url: string): boolean; fetch: FetchPhoto } {
  const isBackends = (url: string) => new URL(url).origin === new URL(deps.backendUrl).origin;
  return {
    mayFetch: (url) => isBackends(url) || attemptSync(() => parseSafeLinkPreviewUrl(url)).ok,
    async fetch(url, { signal }) {
      if (isBackends(url)) return deps.fetchFromBackend(url, { signal, redirect: 'error' });
      // One byte too many is enough for the cache to see that it is too large.
      const limits = { maxBytes: PHOTO_MAX_BYTES + 1, truncateAtByteLimit: true };
      const { statusCode, headers, body } = await deps.fetchPublic(url, { ...limits, accept: 'image/*' });
      return new Response(new Uint8Array(body), {
        status: statusCode,
        headers: { 'content-type': headers['content-type'] ?? '' },
      });
    },
  };
}
