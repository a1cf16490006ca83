import type { BoxGatewayDescriptor } from '../../../contracts/host/gatewayDescriptor.ts';
import { gatewayHeaders } from '../../../contracts/coordinator/gatewayWire.ts';

/** The way to a box's end of the tunnel. Equal connections are the same box. */
export interface BoxConnection {
  url: string;
  headers: Record<string, string>;
  bearer: string;
  /** Only for a tunnel that a developer has named in the environment. */
  allowPrivate?: boolean;
}

const TUNNEL_PORT = 1342;

/** Behind a shared front door, a box's port is no port of the address but the end of its first label. */
export function egressTunnelSocketUrl(
  boxUrl: string,
  isByHostLabel: boolean,
  port = TUNNEL_PORT,
): string | null {
  const url = URL.parse(boxUrl);
  if (!url?.hostname) return null;
  const labelPort = /^([^.]*)-\d+(?=\.|$)/;
  if (isByHostLabel && !labelPort.test(url.hostname)) return null;
  const host = isByHostLabel ? url.host.replace(/^([^.]*)-\d+/, `$1-${port}`) : `${url.hostname}:${port}`;
  return `${url.protocol === 'https:' || url.protocol === 'wss:' ? 'wss' : 'ws'}://${host}/`;
}

export function boxConnectionOf(descriptor: BoxGatewayDescriptor, port?: number): BoxConnection | null {
  const isByHostLabel = /^https:\/\/[^./]*-\d+\./i.test(descriptor.baseUrl);
  const url = egressTunnelSocketUrl(descriptor.baseUrl, isByHostLabel, port);
  if (!url) return null;
  // A token for the box's whole network opens this port too; the gateway's own port token doesn't.
  const networkToken = descriptor.headers?.[gatewayHeaders.networkToken];
  return {
    url,
    headers:
      descriptor.egressTunnelHeaders ?? (networkToken ? { [gatewayHeaders.networkToken]: networkToken } : {}),
    bearer: descriptor.bearer ?? descriptor.token ?? '',
  };
}
