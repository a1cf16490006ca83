import { BlockList, isIP } from 'node:net';
import { networkInterfaces } from 'node:os';

const NON_PUBLIC_RANGES = `
  0.0.0.0/8 10.0.0.0/8 100.64.0.0/10 127.0.0.0/8 169.254.0.0/16 172.16.0.0/12 192.0.0.0/24 192.0.2.0/24
  192.88.99.0/24 192.168.0.0/16 198.18.0.0/15 198.51.100.0/24 203.0.113.0/24 224.0.0.0/4 240.0.0.0/4
  ::/96 ::ffff:0:0:0/96 64:ff9b::/96 64:ff9b:1::/48 100::/64 2001::/32 2001:db8::/32 2002::/16 fc00::/7
  fe80::/10 fec0::/10 ff00::/8`;

/** Those ranges of the above in which organizations build their networks. */
const PRIVATE_RANGES = [
  { first: '10.0.0.0', prefix: 8, label: 'rfc1918' },
  { first: '172.16.0.0', prefix: 12, label: 'rfc1918' },
  { first: '192.168.0.0', prefix: 16, label: 'rfc1918' },
  { first: '100.64.0.0', prefix: 10, label: 'cgnat' },
  { first: 'fc00::', prefix: 7, label: 'ula' },
] as const;

export type PrivateRange = (typeof PRIVATE_RANGES)[number];

const familyOf = (address: string) => (isIP(address) === 6 ? 'ipv6' : 'ipv4');

export function isInSubnet(address: string, { first, prefix }: { first: string; prefix: number }): boolean {
  const subnet = new BlockList();
  subnet.addSubnet(first, prefix, familyOf(first));
  return familyOf(address) === familyOf(first) && subnet.check(address, familyOf(address));
}

export const privateRangeOf = (address: string): PrivateRange | undefined =>
  PRIVATE_RANGES.find((range) => isInSubnet(address, range));

const nonPublic = new BlockList();
for (const range of NON_PUBLIC_RANGES.trim().split(/\s+/)) {
  const [first = '', bits] = range.split('/');
  nonPublic.addSubnet(first, Number(bits), familyOf(first));
}

/** An IPv4 address in IPv6 form is judged as the former. */
export const isNonPublicAddress = (address: string): boolean => nonPublic.check(address, familyOf(address));

/** This computer may have public addresses, and with IPv6 so do its neighbours at home. */
export function isOwnAddress(address: string, interfaces = networkInterfaces()): boolean {
  const own = new BlockList();
  // The /64 of the IPv6 loopback would hold every IPv4 address, in its mapped form.
  for (const one of Object.values(interfaces).flatMap((addresses) => addresses ?? []))
    if (!one.internal) own.addSubnet(one.address, one.family === 'IPv6' ? 64 : 32, familyOf(one.address));
  return own.check(address, familyOf(address));
}

/** Whether an address that a stranger has given, by itself or by a name, must not be dialled. */
export const isForbiddenAddress = (address: string): boolean =>
  isIP(address) === 0 || isNonPublicAddress(address) || isOwnAddress(address);

const LOCAL_NAME = /^[^.]*$|\.(?:localhost|local|localdomain|internal|intranet|lan|home|corp|arpa|invalid)$/;

/** As far as the text tells. A name that passes may still stand for a private address. */
export const isNonPublicHost = (host: string): boolean =>
  isIP(host) === 0 ? LOCAL_NAME.test(host.replace(/\.+$/, '')) : isForbiddenAddress(host);
