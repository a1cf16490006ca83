import { setImmediate as nextTask } from 'node:timers/promises';
import { createSystemCertificateMerge } from '../../foundation/network/systemCertificates.ts';
import type { HostCore } from '../../main-core/hostCore.ts';
import type { Get } from '../../main-core/link-fetch/boundedGet.ts';
import { withDevelopmentSites } from '../../main-core/link-fetch/developmentSites.ts';
import { followLinkPreviewRedirects } from '../../main-core/link-fetch/followRedirects.ts';
import { fetchPinnedHttps } from '../../main-core/link-fetch/pinnedRequest.ts';
import { LinkPreviewRefusal } from '../../main-core/link-fetch/publicUrl.ts';
import type { BackendAccess } from '../accounts/backend/backendAccess.ts';
import { createDecodeLimiter } from './decodeLimiter.ts';
import { createFaviconRoute } from './faviconRoute.ts';
import { createLinkPreviewService } from './linkPreviewService.ts';
import { createProductImageRoute } from './productImageRoute.ts';

/** The same for every user and version, so that it tells a site nothing. */
const USER_AGENT = 'Mozilla/5.0 (compatible; OrvoBot link preview)';

export function startLinkPreviews(
  { runtime, environment, settings, clock }: HostCore,
  backend: BackendAccess,
) {
  const { isolatedDeployment, devSitesUrl } = environment;
  const certificates = createSystemCertificateMerge();
  const getPublic: Get = async (url, options) => {
    if (isolatedDeployment?.refuses(url))
      throw new LinkPreviewRefusal('The deployment refuses this address.');
    return certificates.recover(() => fetchPinnedHttps(url, options, { clock }));
  };
  const fetchResource = followLinkPreviewRedirects({
    userAgent: USER_AGENT,
    get: devSitesUrl ? withDevelopmentSites(getPublic, devSitesUrl) : getPublic,
  });

  return {
    // LATER(connectors): `mcp`, which titles links to the user's own pages, issues and messages.
    ...createLinkPreviewService({
      fetchResource,
      backend,
      getAccountScope: () => settings.getActiveAccountScope(),
      imageWork: {
        largestScaleFactor: () => Math.max(1, ...runtime.system.displays.all().map(({ scale }) => scale)),
        runDecode: createDecodeLimiter(nextTask),
        pictures: runtime.pictures,
      },
      log: (line) => console.info(line),
      clock,
    }),
    answerFavicon: createFaviconRoute(fetchResource, clock),
    answerProductImage: createProductImageRoute(fetchResource),
  };
}
