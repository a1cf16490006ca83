import { harmlessValue } from '../../foundation/validate/harmlessValue.ts';
import { isLoopbackHostname } from '../../foundation/validate/webUrl.ts';
import type { VncProxy } from '../../contracts/host/gatewayDescriptor.ts';
import { VNC_BOUNDS, VNC_PORTS } from '../../contracts/coordinator/gatewayWire.ts';

interface HibernationBounds {
  lowerBoundS: string;
  upperBoundS: string;
}

const PAGE = '/vnc.html';

/** Turns the address of a remote desktop inside the box into one that can be reached from here. */
export function rewriteBoxVncUrl(address: string, proxy: VncProxy): string {
  const url = URL.parse(address);
  if (!url || !isLoopbackHostname(url.hostname) || !url.pathname.endsWith(PAGE)) return address;
  if (url.port === String(VNC_PORTS.primary)) return proxy.primaryUrl;
  if (url.port !== String(VNC_PORTS.fork)) return address;
  return buildVncProxyUrl({
    base: proxy.forkBaseUrl,
    credential: proxy.forkPortToken
      ? { name: 'port_token', value: proxy.forkPortToken }
      : { name: 'network_token', value: proxy.networkToken },
    token: tokenOf(url),
    bounds: boundsOf(proxy.primaryUrl),
  });
}

/** Both the page and the socket that it opens, whose address is the last parameter, get past the proxy. */
function buildVncProxyUrl(of: {
  base: string;
  credential: { name: 'port_token' | 'network_token'; value: string };
  token?: string;
  bounds?: Partial<HibernationBounds>;
}): string {
  const { lowerBoundS = VNC_BOUNDS.lowerS, upperBoundS = VNC_BOUNDS.upperS } = of.bounds ?? {};
  // Tokens come from outside: unescaped, one could add parameters of its own.
  const parameter = (name: string, value: string) => `${name}=${encodeURIComponent(value)}`;
  const credential = parameter(of.credential.name, of.credential.value);
  const bounds = `${parameter(VNC_BOUNDS.lowerName, lowerBoundS)}&${parameter(VNC_BOUNDS.upperName, upperBoundS)}`;
  const token = of.token ? `${parameter('token', of.token)}&` : '';
  const socketPath = `websockify?${token}${credential}&${bounds}`;
  return `${of.base}${PAGE}?${credential}&${bounds}&path=${encodeURIComponent(socketPath)}`;
}

/** The address names its token itself, or within the path of its socket. */
function tokenOf({ searchParams }: URL): string | undefined {
  const socketQuery = searchParams.get('path')?.split('?')[1];
  return searchParams.get('token') ?? new URLSearchParams(socketQuery).get('token') ?? undefined;
}

function boundsOf(primaryUrl: string): Partial<HibernationBounds> {
  const query = URL.parse(primaryUrl)?.searchParams;
  return {
    lowerBoundS: query?.get(VNC_BOUNDS.lowerName) ?? undefined,
    upperBoundS: query?.get(VNC_BOUNDS.upperName) ?? undefined,
  };
}

/** Reads what the gateway sent, much of which Bots have written, with every address of a desktop in its box rewritten. */
export function parseGatewayJson(text: string, proxy: VncProxy | undefined): unknown {
  const value = harmlessValue(JSON.parse(text));
  return proxy && text.includes(PAGE) ? rewriteAll(value, proxy) : value;
}

function rewriteAll(value: unknown, proxy: VncProxy): unknown {
  if (typeof value === 'string') return value.includes(PAGE) ? rewriteBoxVncUrl(value, proxy) : value;
  if (Array.isArray(value)) return value.map((item) => rewriteAll(item, proxy));
  if (typeof value !== 'object' || value === null) return value;
  return Object.fromEntries(Object.entries(value).map(([name, member]) => [name, rewriteAll(member, proxy)]));
}
