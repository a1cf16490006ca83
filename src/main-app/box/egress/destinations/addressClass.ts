import { isIP } from 'node:net';
import {
  isNonPublicAddress,
  isOwnAddress,
  type PrivateRange,
  privateRangeOf,
} from '../../../../foundation/network/publicAddresses.ts';

export interface EgressAddress {
  text: string;
  family: 'ipv4' | 'ipv6';
}

export type AddressClass =
  | { kind: 'public'; address: EgressAddress }
  | { kind: 'private'; address: EgressAddress; range: PrivateRange }
  | { kind: 'forbidden' };

/** A text that isn't an address is forbidden, and so is a public address of this computer or its neighbours at home. */
export function classifyEgressAddress(text: string): AddressClass {
  const address = normalizeAddress(text);
  if (!address) return { kind: 'forbidden' };
  const range = privateRangeOf(address.text);
  if (range) return { kind: 'private', address, range };
  if (isNonPublicAddress(address.text) || isOwnAddress(address.text)) return { kind: 'forbidden' };
  return { kind: 'public', address };
}

/** One spelling for each address. An IPv6 address that carries an IPv4 address becomes the latter. */
export function normalizeAddress(text: string): EgressAddress | null {
  if (isIP(text) === 4) return { text, family: 'ipv4' };
  if (isIP(text) !== 6 || text.includes('%')) return null;
  const groups = ipv6Groups(text);
  const carried = embeddedIpv4(groups);
  return carried
    ? { text: carried.flatMap((group) => [group >> 8, group & 0xff]).join('.'), family: 'ipv4' }
    : { text: groups.map((group) => group.toString(16)).join(':'), family: 'ipv6' };
}

/** Groups of a text that is known to be an IPv6 address. */
function ipv6Groups(text: string): number[] {
  const groupsOf = (piece: string) => {
    if (!piece.includes('.')) return piece === '' ? [] : [Number.parseInt(piece, 16)];
    const [a = 0, b = 0, c = 0, d = 0] = piece.split('.').map(Number);
    return [a * 256 + b, c * 256 + d];
  };
  const [head = [], tail = []] = text.split('::').map((side) => side.split(':').flatMap(groupsOf));
  return [...head, ...Array.from({ length: 8 - head.length - tail.length }, () => 0), ...tail];
}

/** Mapped, translated and NAT64 addresses end in the IPv4 address. */
const CARRYING_PREFIXES = [
  [0, 0, 0, 0, 0, 0xffff],
  [0, 0, 0, 0, 0xffff, 0],
  [0x64, 0xff9b, 0, 0, 0, 0],
];

function embeddedIpv4(groups: number[]): number[] | null {
  const beginsWith = (prefix: number[]) => prefix.every((group, index) => groups[index] === group);
  if (beginsWith([0x2002])) return groups.slice(1, 3);
  const [high = 0, low = 0] = groups.slice(6);
  // `::` and `::1` are addresses of their own.
  const isCompatible = beginsWith([0, 0, 0, 0, 0, 0]) && (high > 0 || low > 1);
  return isCompatible || CARRYING_PREFIXES.some(beginsWith) ? [high, low] : null;
}
