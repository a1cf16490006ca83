import { FAVICON_SCHEME, PRODUCT_IMAGE_SCHEME } from '../../contracts/host/siteImageAddresses.ts';
import { lazy } from '../../foundation/lazy.ts';
import type { HostCore } from '../../main-core/hostCore.ts';
import type { BackendAccess } from '../accounts/backend/backendAccess.ts';
import type { HostArea } from '../hostArea.ts';
import type { ConnectorTools } from './connectorTitles.ts';

/** What the pages show of other sites, without ever asking those themselves. Its code loads on first use. */
export function createLinkPreviewsArea({
  core,
  access,
  tools,
}: {
  core: HostCore;
  access: BackendAccess;
  tools: ConnectorTools;
}): HostArea {
  const previews = lazy(async () =>
    (await import('./startLinkPreviews.ts')).startLinkPreviews(core, access, tools),
  );
  const { schemes } = core.runtime;
  schemes.serve(FAVICON_SCHEME, async (request) => (await previews()).answerFavicon(request));
  schemes.serve(PRODUCT_IMAGE_SCHEME, async (request) => (await previews()).answerProductImage(request));
  return {
    name: 'link-previews',
    handlers: [
      {
        async getLinkMetadata(link) {
          const accountScope = core.settings.getActiveAccountScope();
          return (await previews()).fetchLinkMetadata({
            ...link,
            accountScope,
            cacheDir: core.folders.dataRoot,
          });
        },
      },
    ],
    noteAccountDeparted: null,
    noteTeamChanged: null,
  };
}
