import { isIP } from 'node:net';

export interface Subnet {
  first: string;
  prefix: number;
}

/** Reads a subnet. Without a prefix length, it is the one address. */
export function parseCidr(text: string): Subnet | null {
  const [, first = '', digits] = /^([^/%]+)(?:\/(\d{1,3}))?$/.exec(text.trim()) ?? [];
  if (isIP(first) === 0) return null;
  const longest = isIP(first) === 4 ? 32 : 128;
  const prefix = digits === undefined ? longest : Number(digits);
  return prefix <= longest ? { first, prefix } : null;
}

const normalizeHost = (host: string) => host.trim().toLowerCase().replace(/\.$/, '');

/** A name, or `*.` and a suffix for all names below it. */
export const isHostPattern = (text: string): boolean =>
  /^(?:\*\.)?[\w-]+(?:\.[\w-]+)*$/.test(normalizeHost(text));

/** `host` may also be a pattern: then, whether all of its names match. */
export function matchesHost(pattern: string, host: string): boolean {
  const [wanted, given] = [normalizeHost(pattern), normalizeHost(host)];
  if (wanted === given) return true;
  return wanted.startsWith('*.') && isIP(given) === 0 && given.endsWith(wanted.slice(1));
}
