import type { Socket } from 'node:net';
import { lazy } from '../lazy.ts';
import { setAttemptTimeout } from './attemptTime.ts';
import { watchConnections } from './lostConnections.ts';
import type { ConnectOptions } from './openConnection.ts';
import { createProxyChoice } from './proxyChoice.ts';
import { readProxyFiles } from './proxyFiles.ts';
import { proxyModeFromEnv } from './proxyMode.ts';
import type { Variables } from './standardProxy.ts';
import { createSystemProxy, type ProxyFor } from './systemProxy.ts';

/** How a process reaches the network: by the proxy that holds for the app, and trusting the system's authorities. */
export interface Network {
  fetch: typeof globalThis.fetch;
  /** For what `fetch` can't carry. Gives a bare connection to the host and port of an http or https address. */
  connect(url: URL, options?: ConnectOptions): Promise<Socket>;
}

export interface NetworkOptions {
  env: Variables;
  proxyFor?: ProxyFor;
  /** Keeps requests, and their redirects, inside a deployment. */
  refuses?: ((url: string) => boolean) | undefined;
}

/**
 * Each process of the app calls this once, before its first request. All decide by the same variables, which
 * they inherit or are handed. The global `fetch` follows the rules from then on, so that no library gets past them.
 */
export function setUpNetwork(options: NetworkOptions): Network {
  const network = createNetwork(options);
  globalThis.fetch = network.fetch;
  watchConnections();
  return network;
}

/** Proxies and certificates take a while to load, so neither is loaded before the first request. */
export function createNetwork({ env, proxyFor = createSystemProxy(env), refuses }: NetworkOptions): Network {
  const send = globalThis.fetch;
  const proxy = proxyModeFromEnv({ env, ...readProxyFiles(env) });
  const chooseProxy = createProxyChoice(proxy, env, proxyFor);
  // A proxy that was switched off needs routing too: Node itself might still use it.
  const routing = proxy.source === 'none' && !refuses ? null : { chooseProxy, refuses };
  const loadCertificates = async () => (await import('./systemCertificates.ts')).systemCertificates();
  const loadFetch = lazy(async () => {
    const { createRoutedFetch } = await import('./routedFetch.ts');
    return createRoutedFetch({ send, routing, certificates: await loadCertificates() });
  });

  return {
    async fetch(input, init) {
      setAttemptTimeout();
      return (await loadFetch())(input, init);
    },
    async connect(url, options = {}) {
      if (refuses?.(url.href)) throw new Error('The deployment refuses this address');
      setAttemptTimeout();
      const { openConnection } = await import('./openConnection.ts');
      const open = async () => openConnection(url, await chooseProxy(url), options);
      return (await loadCertificates()).recover(open, options);
    },
  };
}
