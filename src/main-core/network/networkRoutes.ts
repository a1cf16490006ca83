import { Agent, type Dispatcher, EnvHttpProxyAgent } from 'undici';
import type { Life } from '../../desktop-runtime/contract/life.ts';
import { isLoopbackHostname } from '../../foundation/validate/webUrl.ts';
import type { ProxyMode } from './proxyMode.ts';
import { type ProxySettings, parsePacResult } from './proxySettings.ts';

export interface NetworkRouteOptions {
  proxy: ProxyMode;
  proxyFor: Life['proxyFor'];
  refuses?: (url: string) => boolean;
}

/** Sends each request, and each redirect, the way that the proxy settings and the deployment allow. */
export function createNetworkRoutes({ proxy, proxyFor, refuses }: NetworkRouteOptions): Dispatcher {
  const direct = new Agent();
  const proxies = new Map<string, Dispatcher>();
  const throughProxy = (settings: ProxySettings): Dispatcher => {
    const key = JSON.stringify(settings);
    const known = proxies.get(key) ?? new EnvHttpProxyAgent(agentOptionsOf(settings));
    proxies.set(key, known);
    return known;
  };
  const inherited = proxy.mode === 'inherited' ? new EnvHttpProxyAgent() : null;

  const routeOf = (origin: string): Dispatcher | Promise<Dispatcher> => {
    // No proxy knows the way back to this computer.
    if (proxy.mode === 'off' || isLoopbackHostname(new URL(origin).hostname)) return direct;
    if (inherited) return inherited;
    if (proxy.explicit) return throughProxy(proxy.explicit);
    return proxyFor(origin).then((answer) => {
      const { env } = parsePacResult(answer);
      return env ? throughProxy(env) : direct;
    });
  };

  return direct.compose(() => (options, handler) => {
    const origin = String(options.origin);
    if (refuses?.(origin + options.path)) throw new Error('The deployment refuses this address');
    const route = routeOf(origin);
    if (!(route instanceof Promise)) return route.dispatch(options, handler);
    route.then(
      (found) => found.dispatch(options, handler),
      (failure: Error) => handler.onResponseError?.(null as never, failure),
    );
    return true;
  });
}

const agentOptionsOf = ({ HTTP_PROXY, HTTPS_PROXY, NO_PROXY = '' }: ProxySettings) => ({
  httpProxy: HTTP_PROXY,
  httpsProxy: HTTPS_PROXY,
  noProxy: NO_PROXY,
});
