import { isIP } from 'node:net';
import { isInSubnet } from '../../../../foundation/network/publicAddresses.ts';
import { text } from '../../../../foundation/validate/namedValidators.ts';
import { rpcArray, rpcObject, rpcOptional } from '../../../../foundation/validate/rpcValidator.ts';
import { classifyEgressAddress } from './addressClass.ts';
import { isHostPattern, matchesHost, parseCidr, type Subnet } from './patterns.ts';

type Grant = { kind: 'range'; ranges: Subnet[] } | { kind: 'scoped'; hosts: string[]; ranges: Subnet[] };

const rule = rpcObject({ cidrs: rpcArray(text), hosts: rpcOptional(rpcArray(text)) });

/** The private addresses that an organization has opened to the box. */
export class PrivateDestinations {
  static readonly EMPTY = new PrivateDestinations([], false);
  static readonly PENDING = new PrivateDestinations([], true);

  readonly grants: readonly Grant[];
  /** Whether some rules are not known yet. */
  readonly isPending: boolean;

  private constructor(grants: readonly Grant[], isPending: boolean) {
    this.grants = grants;
    this.isPending = isPending;
  }

  /** Malformed entries are left out and listed; their rule keeps the others. */
  static parse(rules: readonly unknown[]): { destinations: PrivateDestinations; rejected: string[] } {
    const rejected: string[] = [];
    const accepted = <T>(entries: string[], parse: (entry: string) => T | null) =>
      entries.flatMap((entry) => {
        const parsed = parse(entry);
        if (parsed === null) rejected.push(entry);
        return parsed === null ? [] : [parsed];
      });
    const grants = rules.flatMap((given): Grant[] => {
      const checked = rule.check(given, []);
      if (!checked.ok) {
        rejected.push(JSON.stringify(given));
        return [];
      }
      const { cidrs, hosts: patterns = [] } = checked.value;
      const ranges = accepted(cidrs, parseGrantedRange);
      const hosts = accepted(patterns, (host) => (isHostPattern(host) ? host : null));
      // A rule whose hosts are all malformed stays scoped: it admits none, rather than all.
      return [patterns.length > 0 ? { kind: 'scoped', hosts, ranges } : { kind: 'range', ranges }];
    });
    return { destinations: new PrivateDestinations(grants, false), rejected };
  }

  static union(a: PrivateDestinations, b: PrivateDestinations): PrivateDestinations {
    if (b.grants.length === 0 && (a.isPending || !b.isPending)) return a;
    if (a.grants.length === 0 && (b.isPending || !a.isPending)) return b;
    return new PrivateDestinations([...a.grants, ...b.grants], a.isPending || b.isPending);
  }

  /** True for every public address. */
  admits(host: string, address: string): boolean {
    const found = classifyEgressAddress(address);
    if (found.kind !== 'private') return found.kind === 'public';
    return this.grants.some(
      (grant) =>
        grant.ranges.some((range) => isInSubnet(found.address.text, range)) &&
        (grant.kind === 'range' || grant.hosts.some((pattern) => matchesHost(pattern, host))),
    );
  }
}

/** A grant is never wider than the private range that it lies in. */
function parseGrantedRange(entry: string): Subnet | null {
  const subnet = parseCidr(entry);
  if (!subnet) return null;
  const found = classifyEgressAddress(subnet.first);
  if (found.kind !== 'private' || found.address.family !== `ipv${isIP(subnet.first)}`) return null;
  if (subnet.prefix < found.range.prefix || hasHostBits(found.address.text, subnet.prefix)) return null;
  return { first: found.address.text, prefix: subnet.prefix };
}

/** "10.1.2.3/8" is more likely a slip than a wish to open the whole range. */
function hasHostBits(normalized: string, prefix: number): boolean {
  const [separator, radix, width] = normalized.includes(':') ? [':', 16, 16] : ['.', 10, 8];
  const bitsOf = (piece: string) => Number.parseInt(piece, radix).toString(2).padStart(width, '0');
  return normalized.split(separator).map(bitsOf).join('').includes('1', prefix);
}
