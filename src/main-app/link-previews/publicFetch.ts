import { systemCertificates } from '../../foundation/network/systemCertificates.ts';
import type { HostCore } from '../../main-core/hostCore.ts';
import type { Get } from '../link-fetch/boundedGet.ts';
import { withDevelopmentSites } from '../link-fetch/developmentSites.ts';
import { type FetchResource, followLinkPreviewRedirects } from '../link-fetch/followRedirects.ts';
import { fetchPinnedHttps } from '../link-fetch/pinnedRequest.ts';
import { LinkPreviewRefusal } from '../link-fetch/publicUrl.ts';

/** The same for every user and version, so that it tells a site nothing. */
const USER_AGENT = 'Mozilla/5.0 (compatible; OrvoBot link preview)';

/** Gets what everybody may see, and reaches nothing of the user's own network. */
export function createPublicFetch({
  environment,
  clock,
}: Pick<HostCore, 'environment' | 'clock'>): FetchResource {
  const { isolatedDeployment, devSitesUrl } = environment;
  const getPublic: Get = async (url, options) => {
    if (isolatedDeployment?.refuses(url))
      throw new LinkPreviewRefusal('The deployment refuses this address.');
    return systemCertificates().recover(() => fetchPinnedHttps(url, options, { clock }));
  };
  return followLinkPreviewRedirects({
    userAgent: USER_AGENT,
    get: devSitesUrl ? withDevelopmentSites(getPublic, devSitesUrl) : getPublic,
  });
}
