import { isIP } from 'node:net';
import { connect as connectSecurely } from 'node:tls';
import type { Network } from '../../foundation/network/network.ts';
import { createDeadlinePolicy } from '../../foundation/timing/deadline.ts';
import { boundedGet, type GetOptions, type GetResult } from './boundedGet.ts';
import { type Resolver, resolvePublicAddresses } from './connectTarget.ts';
import { LinkPreviewRefusal, normalizedHostOf } from './publicUrl.ts';

export interface ProxiedNetwork extends Resolver {
  connect: Network['connect'];
}

const CONNECT_TIMEOUT_MS = 8000;

/**
 * Uses the user's proxy, if there is one, for what has to load behind it too. A name that only the proxy can look up
 * can't be tested here, but nothing is ever sent to a host without a certificate for it.
 */
export async function fetchProxiedHttps(
  url: URL,
  options: GetOptions,
  { connect, ...resolver }: ProxiedNetwork,
): Promise<GetResult> {
  await resolvePublicAddresses(url, resolver).catch((error: unknown) => {
    if (error instanceof LinkPreviewRefusal) throw error;
  });
  const { clock } = resolver;
  const deadline = createDeadlinePolicy({
    name: 'proxied-get.connect',
    timeoutMs: CONNECT_TIMEOUT_MS,
    clock,
  });
  const socket = await deadline.run((signal) => connect(url, { mustBePublic: true, signal }));
  const host = normalizedHostOf(url);
  return boundedGet(
    {
      connect: () => connectSecurely({ socket, host, ...(isIP(host) === 0 && { servername: host }) }),
      host: url.host,
      path: url.pathname + url.search,
      clock,
    },
    options,
  );
}
