import { createHash } from 'node:crypto';
import { join } from 'node:path';
import { ROSTER_PHOTO_ACCESS, ROSTER_PHOTO_SCHEME } from '../../contracts/host/rosterPhotoUrl.ts';
import {
  reportDesktopEdgeFailure,
  reportDesktopEdgeFailureClass,
} from '../../foundation/errors/edgeFailures.ts';
import { systemCertificates } from '../../foundation/network/systemCertificates.ts';
import { createKeyedTaskQueue } from '../../foundation/tasks/taskQueue.ts';
import type { HostCore } from '../../main-core/hostCore.ts';
import { followLinkPreviewRedirects } from '../link-fetch/followRedirects.ts';
import { fetchProxiedHttps } from '../link-fetch/proxiedRequest.ts';
import { notFound } from '../library-and-media/served-media/byteRanges.ts';
import { sniffImageMime } from '../../foundation/images/imageType.ts';
import type { PhotoReference } from '../bot-services/clients/agentFacts.ts';
import { createRosterPhotoCache } from './rosterPhotoCache.ts';
import { createRosterPhotoFetch } from './rosterPhotoFetch.ts';

/** Pages know a photo by its key alone, so they can't make the host fetch an address of their choice. */
export interface RosterPhotos {
  referenceOf: PhotoReference;
  /** Fetched on first use. */
  load(key: string): Promise<Uint8Array<ArrayBuffer> | null>;
}

export function serveRosterPhotos(
  core: Pick<HostCore, 'runtime' | 'folders' | 'fetch' | 'connect' | 'clock' | 'late'>,
  backendUrl: string,
): RosterPhotos {
  const { clock, connect } = core;
  const { mayFetch, fetch } = createRosterPhotoFetch({
    backendUrl,
    fetchFromBackend: core.fetch,
    fetchPublic: followLinkPreviewRedirects({
      userAgent: core.runtime.facts.appName,
      get: (url, options) =>
        systemCertificates().recover(() => fetchProxiedHttps(url, options, { connect, clock })),
    }),
  });
  const cache = createRosterPhotoCache({
    folder: join(core.folders.userData, 'roster-photos'),
    fetch,
    clock,
  });
  const urls = new Map<string, string>();
  const refused = new Set<string>();
  const loads = createKeyedTaskQueue();

  const load = (key: string) =>
    loads.run(key, async () => {
      const kept = await cache.read(key);
      const url = urls.get(key);
      if (kept || url === undefined || refused.has(key)) return kept;
      const result = await cache.fetch(url);
      if (result.bytes === null) {
        if (!result.retry) refused.add(key);
        reportDesktopEdgeFailureClass('roster-photos', 'fetch', result.failure);
        return null;
      }
      await cache
        .write(key, result.bytes)
        .catch((error: unknown) => reportDesktopEdgeFailure('roster-photos', 'write', error));
      return result.bytes;
    });

  core.runtime.schemes.serve(ROSTER_PHOTO_SCHEME, async ({ url }) => {
    const { address } = ROSTER_PHOTO_ACCESS;
    const bytes = url.startsWith(address) ? await load(url.slice(address.length)) : null;
    const type = bytes && sniffImageMime(bytes);
    // A drawing could carry a script.
    return type && type !== 'image/svg+xml'
      ? new Response(bytes, { headers: { 'content-type': type } })
      : notFound();
  });
  core.late.rosterPhotos.set(ROSTER_PHOTO_ACCESS);

  return {
    load,
    referenceOf(address) {
      const url = URL.parse(address ?? '');
      if (!url || !mayFetch(url.href)) return null;
      const key = createHash('sha256').update(url.href).digest('hex');
      urls.set(key, url.href);
      return key;
    },
  };
}
