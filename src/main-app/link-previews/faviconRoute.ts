import { faviconSiteOf } from '../../contracts/host/siteImageAddresses.ts';
import type { Clock } from '../../foundation/clock.ts';
import { reportDesktopEdgeFailure } from '../../foundation/errors/edgeFailures.ts';
import { createRecentlyUsed } from '../../foundation/recentlyUsed.ts';
import { createDeadlinePolicy } from '../../foundation/timing/deadline.ts';
import type { FetchResource } from '../link-fetch/followRedirects.ts';
import { missReasonOf } from './fetchFailures.ts';
import { imageResponse, statusResponse } from './imageResponse.ts';
import { extractPageMetadata } from './pageMetadata.ts';
import { defaultFaviconUrlOf, fetchIcon, fetchPreviewPage, MOST_PAGE_BYTES } from './readLinkPage.ts';
import { createSlots } from './slots.ts';

const KEPT_SITES = 300;
const MOST_SITES_AT_ONCE = 6;
const RETRY_MISS_MS = 10 * 60_000;
/** The browser has six connections for all that the host answers, and slow sites must not hold them. */
const MOST_PATIENT_REQUESTS = 3;

/** A site learns only that its icon is wanted, never for which link. */
export function createFaviconRoute(fetchResource: FetchResource, clock: Clock) {
  const kept = createRecentlyUsed<{ icon?: Promise<string | null>; missedAtMs?: number }>(KEPT_SITES);
  const inSlot = createSlots(MOST_SITES_AT_ONCE);
  const patient = createDeadlinePolicy({ name: 'favicon.wait', timeoutMs: 3000, clock });
  const hasty = createDeadlinePolicy({ name: 'favicon.short-wait', timeoutMs: 250, clock });
  let waiting = 0;

  const iconOf = (site: URL) => {
    const known = kept(site.host, () => ({}));
    if (known.icon && clock.now() - (known.missedAtMs ?? Infinity) < RETRY_MISS_MS) return known.icon;
    known.missedAtMs = undefined;
    known.icon = inSlot(() => fetchSiteIcon(site, fetchResource))
      .catch((error: unknown) => {
        reportDesktopEdgeFailure('link-preview', 'read', error);
        return null;
      })
      .then((icon) => {
        if (icon === null) known.missedAtMs = clock.now();
        return icon;
      });
    return known.icon;
  };

  return async (request: Request): Promise<Response> => {
    const site = faviconSiteOf(request.url);
    if (!site) return statusResponse(400);
    const deadline = ++waiting > MOST_PATIENT_REQUESTS ? hasty : patient;
    // After the deadline the fetch goes on, and the page's next attempt finds the icon.
    return deadline
      .run(() => iconOf(site))
      .then(imageResponse, () => statusResponse(503))
      .finally(() => waiting--);
  };
}

async function fetchSiteIcon(site: URL, fetchResource: FetchResource): Promise<string | null> {
  const usual = await fetchIcon(defaultFaviconUrlOf(site), fetchResource);
  if (usual) return usual;
  const home = await fetchPreviewPage(site.href, MOST_PAGE_BYTES, fetchResource).catch(missReasonOf);
  if (typeof home === 'string') return null;
  return fetchIcon(extractPageMetadata(home.html, home.finalUrl.href).faviconUrl, fetchResource);
}
