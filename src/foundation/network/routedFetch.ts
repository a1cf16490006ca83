import { lazy } from '../lazy.ts';
import { isOneOf } from '../validate/records.ts';
import { repeatCutOffRead } from './cutOff.ts';
import type { NetworkRouteOptions } from './networkRoutes.ts';
import type { SystemCertificateMerge } from './systemCertificates.ts';

export interface RoutedFetchOptions {
  /** The platform's own `fetch`. */
  send: typeof globalThis.fetch;
  /** Null where every request goes the direct way. */
  routing: NetworkRouteOptions | null;
  certificates: Pick<SystemCertificateMerge, 'recover'>;
}

export function createRoutedFetch({
  send,
  routing,
  certificates,
}: RoutedFetchOptions): typeof globalThis.fetch {
  // Loading this takes a good part of a start, and most people need none of it.
  const loadRoutes =
    routing && lazy(async () => (await import('./networkRoutes.ts')).createNetworkRoutes(routing));
  return (input, init) => {
    const request = input instanceof Request ? input : undefined;
    const isStream = init?.body instanceof ReadableStream || Boolean(request?.body);
    const sendRouted = async () =>
      send(input, loadRoutes ? ({ ...init, dispatcher: await loadRoutes() } as RequestInit) : init);
    const isRead = isOneOf(['GET', 'HEAD'], (init?.method ?? request?.method ?? 'GET').toUpperCase());
    return certificates.recover(isRead ? () => repeatCutOffRead(sendRouted) : sendRouted, {
      signal: init?.signal ?? request?.signal,
      replay: isStream ? 'single-shot' : 'repeatable',
    });
  };
}
