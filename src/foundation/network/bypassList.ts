import { BlockList, isIP } from 'node:net';
import { bareHostOf, portOf } from './hosts.ts';
import type { ProxySettings } from './proxySettings.ts';

/** The proxy that the settings have for this address; null when they have none, or their list leaves it out. */
export function proxyFromSettings(settings: Partial<ProxySettings> | null, url: URL): URL | null {
  const address = url.protocol === 'https:' ? settings?.HTTPS_PROXY : settings?.HTTP_PROXY;
  const entries = settings?.NO_PROXY?.toLowerCase().match(/[^\s,]+/g) ?? [];
  return address && !entries.some((entry) => covers(entry, url)) ? new URL(address) : null;
}

/** An entry is "*", a range of addresses, or a name with all names below it, perhaps with a port. */
function covers(entry: string, url: URL): boolean {
  const host = bareHostOf(url);
  if (entry === '*' || entry === host) return true;
  if (entry.includes('/')) return isInRange(host, entry);
  const [, name, port] = /^\*?\.?\[?(.+?)\]?(?::(\d+))?$/.exec(entry) ?? [];
  return (host === name || host.endsWith(`.${name}`)) && (!port || Number(port) === portOf(url));
}

function isInRange(host: string, range: string): boolean {
  const [first = '', bits] = range.split('/');
  const version = isIP(host);
  const isUsable = version !== 0 && isIP(first) === version && Number(bits) <= (version === 4 ? 32 : 128);
  if (!isUsable || !/^\d+$/.test(bits ?? '')) return false;
  const family = version === 4 ? 'ipv4' : 'ipv6';
  const list = new BlockList();
  list.addSubnet(first, Number(bits), family);
  return list.check(host, family);
}
