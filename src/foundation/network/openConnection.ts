import { lookup } from 'node:dns';
import { once } from 'node:events';
import { type IncomingMessage, request as plainRequest } from 'node:http';
import { request as secureRequest } from 'node:https';
import { connect, isIP, type LookupFunction, type Socket } from 'node:net';
import { authorityOf, bareHostOf, portOf } from './hosts.ts';
import { isForbiddenAddress, isNonPublicHost } from './publicAddresses.ts';

export interface ConnectOptions {
  /** For an address that a stranger has given: it must not lead to this computer or its network. */
  mustBePublic?: boolean;
  signal?: AbortSignal;
}

/** A bare connection to the host and port of an address, directly or by a tunnel through the proxy. */
export async function openConnection(url: URL, proxy: URL | null, options: ConnectOptions): Promise<Socket> {
  const { mustBePublic = false, signal } = options;
  const host = bareHostOf(url);
  if (mustBePublic && isNonPublicHost(host)) throw new Error('The host is not public');
  // Behind a proxy only the proxy can resolve names.
  if (proxy) return openTunnel(url, proxy, signal);
  const socket = connect({ host, port: portOf(url), signal, ...(mustBePublic && { lookup: lookUpPublic }) });
  await once(socket, 'connect');
  return socket;
}

/** The socket dials the very addresses that were tested, so a name can't change its mind in between. */
const lookUpPublic: LookupFunction = (name, options, done) =>
  lookup(name, options, (error, found, family) => {
    if (error) return done(error, found, family);
    const addresses = typeof found === 'string' ? [found] : found.map(({ address }) => address);
    done(addresses.some(isForbiddenAddress) ? new Error('The host is not public') : null, found, family);
  });

async function openTunnel(url: URL, proxy: URL, signal: AbortSignal | undefined): Promise<Socket> {
  const user = decodeURIComponent(`${proxy.username}:${proxy.password}`);
  const host = bareHostOf(proxy);
  const asking = (proxy.protocol === 'https:' ? secureRequest : plainRequest)({
    host,
    port: portOf(proxy),
    // Else the proxy's certificate is checked against the name in the header.
    servername: isIP(host) ? '' : host,
    method: 'CONNECT',
    path: authorityOf(url),
    headers: {
      host: authorityOf(url),
      ...(proxy.username && { 'proxy-authorization': `Basic ${Buffer.from(user).toString('base64')}` }),
    },
    agent: false,
    signal,
  }).end();
  const [{ statusCode }, socket, head] = (await once(asking, 'connect')) as [IncomingMessage, Socket, Buffer];
  if (statusCode === 200) {
    socket.unshift(head);
    return socket;
  }
  socket.destroy();
  throw new Error(`The proxy answered ${statusCode}`);
}
