import { Agent, type Dispatcher, ProxyAgent } from 'undici';
import type { ChooseProxy } from './proxyChoice.ts';

export interface NetworkRouteOptions {
  chooseProxy: ChooseProxy;
  refuses?: ((url: string) => boolean) | undefined;
}

/** Sends each request, and each redirect, the way that the proxy settings and the deployment allow. */
export function createNetworkRoutes({ chooseProxy, refuses }: NetworkRouteOptions): Dispatcher {
  const direct = new Agent();
  const proxies = new Map<string, Dispatcher>();
  const through = ({ href }: URL): Dispatcher => {
    const known = proxies.get(href) ?? new ProxyAgent(href);
    proxies.set(href, known);
    return known;
  };

  return direct.compose(() => (options, handler) => {
    const origin = String(options.origin);
    if (refuses?.(origin + options.path)) throw new Error('The deployment refuses this address');
    chooseProxy(new URL(origin))
      .then((proxy) => (proxy ? through(proxy) : direct).dispatch(options, handler))
      .catch((failure: Error) => handler.onResponseError?.(null as never, failure));
    return true;
  });
}
