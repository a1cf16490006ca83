import { isLoopbackHostname } from '../validate/webUrl.ts';
import { proxyFromSettings } from './bypassList.ts';
import type { ProxyMode } from './proxyMode.ts';
import { parsePacResult } from './proxySettings.ts';
import { standardProxyOf, type Variables } from './standardProxy.ts';
import type { ProxyFor } from './systemProxy.ts';

/** The proxy by which an address is reached; null for the direct way. */
export type ChooseProxy = (url: URL) => Promise<URL | null>;

export const createProxyChoice =
  (proxy: ProxyMode, env: Variables, proxyFor: ProxyFor): ChooseProxy =>
  async (url) => {
    // Loopback addresses never go through a proxy, which would look for them on its own computer.
    if (proxy.mode === 'off' || isLoopbackHostname(url.hostname)) return null;
    if (proxy.mode === 'inherited') return proxyFromSettings(standardProxyOf(env), url);
    return proxyFromSettings(proxy.explicit ?? parsePacResult(await proxyFor(url.origin)).env, url);
  };
