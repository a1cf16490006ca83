import { lazy } from '../../foundation/lazy.ts';
import type { NetworkRouteOptions } from './networkRoutes.ts';
import type { SystemCertificateMerge } from './systemCertificates.ts';

export interface HostFetchOptions extends NetworkRouteOptions {
  certificates: Pick<SystemCertificateMerge, 'recover'>;
}

/** The platform's `fetch`, for everything that the host itself asks of the network. */
export function createHostFetch({ certificates, ...routing }: HostFetchOptions): typeof globalThis.fetch {
  const send = globalThis.fetch;
  const isPlain = routing.proxy.mode === 'off' && !routing.refuses;
  // Loading this takes a good part of a start, and most people need none of it.
  const loadRoutes = lazy(async () => {
    const { createNetworkRoutes } = await import('./networkRoutes.ts');
    return createNetworkRoutes(routing);
  });
  return (input, init) => {
    const request = input instanceof Request ? input : undefined;
    const isStream = init?.body instanceof ReadableStream || Boolean(request?.body);
    const sendRouted = async () =>
      send(input, isPlain ? init : ({ ...init, dispatcher: await loadRoutes() } as RequestInit));
    return certificates.recover(sendRouted, {
      signal: init?.signal ?? request?.signal,
      replay: isStream ? 'single-shot' : 'repeatable',
    });
  };
}
