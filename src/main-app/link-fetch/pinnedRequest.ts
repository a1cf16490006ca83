import { connect, type Socket } from 'node:net';
import { connect as connectSecurely } from 'node:tls';
import { boundedGet, type GetOptions, type GetResult } from './boundedGet.ts';
import { type Resolver, resolvePublicAddresses } from './connectTarget.ts';

export interface PinnedNetwork extends Resolver {
  dial?: (address: string) => Socket;
}

const dialDirectly = (address: string) => connect({ host: address, port: 443 });

/** Goes past the user's proxy, which would look the name up a second time. */
export async function fetchPinnedHttps(
  url: URL,
  options: GetOptions,
  { dial = dialDirectly, ...resolver }: PinnedNetwork = {},
): Promise<GetResult> {
  const { connectHost, hostHeader, servername } = await resolvePublicAddresses(url, resolver);
  return boundedGet(
    {
      // The certificate is checked against the server name, and without one against the host.
      connect: () => connectSecurely({ socket: dial(connectHost), host: connectHost, servername }),
      host: hostHeader,
      path: url.pathname + url.search,
      clock: resolver.clock,
    },
    options,
  );
}
