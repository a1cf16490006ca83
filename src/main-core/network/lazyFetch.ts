import { lazy } from '../../foundation/lazy.ts';
import type { NetworkRouteOptions } from './networkRoutes.ts';

/** Proxies and certificates take a while to load, and the first paint asks nothing of the network. */
export function createLazyFetch(routing: NetworkRouteOptions): typeof globalThis.fetch {
  const load = lazy(async () => {
    const [{ createHostFetch }, { createSystemCertificateMerge }] = await Promise.all([
      import('./hostFetch.ts'),
      import('./systemCertificates.ts'),
    ]);
    return createHostFetch({ ...routing, certificates: createSystemCertificateMerge() });
  });
  return async (input, init) => (await load())(input, init);
}
