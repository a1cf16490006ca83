import { setImmediate as nextTask } from 'node:timers/promises';
import type { HostCore } from '../../main-core/hostCore.ts';
import type { BackendAccess } from '../accounts/backend/backendAccess.ts';
import type { ConnectorTools } from './connectorTitles.ts';
import { createDecodeLimiter } from './decodeLimiter.ts';
import { createFaviconRoute } from './faviconRoute.ts';
import { createLinkPreviewService } from './linkPreviewService.ts';
import { createProductImageRoute } from './productImageRoute.ts';
import { createPublicFetch } from './publicFetch.ts';

export function startLinkPreviews(core: HostCore, backend: BackendAccess, mcp: ConnectorTools) {
  const { runtime, settings, clock } = core;
  const fetchResource = createPublicFetch(core);

  return {
    ...createLinkPreviewService({
      fetchResource,
      mcp,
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
