import { isDeepStrictEqual } from 'node:util';
import { isInSubnet } from '../../../../foundation/network/publicAddresses.ts';
import { normalizeAddress } from './addressClass.ts';
import { matchesHost, parseCidr } from './patterns.ts';

export interface TcpDestination {
  cidr: string;
  port: number;
}

/** What the box may reach through this computer. The lists count only while it is restricted. */
export interface EgressPolicy {
  restricted: boolean;
  allowedDomains: readonly string[];
  allowedTcpDestinations: readonly TcpDestination[];
}

export const UNRESTRICTED_POLICY: EgressPolicy = {
  restricted: false,
  allowedDomains: [],
  allowedTcpDestinations: [],
};

/** The order of the lists counts. */
export const egressPoliciesEqual = (a: EgressPolicy | undefined, b: EgressPolicy | undefined): boolean =>
  isDeepStrictEqual(a, b);

export const allowsDomain = (policy: EgressPolicy, domain: string): boolean =>
  !policy.restricted || policy.allowedDomains.some((pattern) => matchesHost(pattern, domain));

export function allowsAddress(policy: EgressPolicy, address: string, port: number): boolean {
  const cidr = normalizeAddress(address)?.text;
  return cidr !== undefined && allowsTcp(policy, { cidr, port });
}

function allowsTcp(policy: EgressPolicy, wanted: TcpDestination): boolean {
  const inner = parseCidr(wanted.cidr);
  const covers = ({ cidr, port }: TcpDestination) => {
    if (port !== wanted.port) return false;
    if (cidr === wanted.cidr) return true;
    const outer = parseCidr(cidr);
    return !!inner && !!outer && inner.prefix >= outer.prefix && isInSubnet(inner.first, outer);
  };
  return !policy.restricted || policy.allowedTcpDestinations.some(covers);
}

/** Whether the next policy allows anything that the current one doesn't. */
export const loosensEgressPolicy = (current: EgressPolicy, next: EgressPolicy): boolean =>
  current.restricted &&
  (!next.restricted ||
    next.allowedDomains.some((domain) => !allowsDomain(current, domain)) ||
    next.allowedTcpDestinations.some((destination) => !allowsTcp(current, destination)));

/** Allows only what both allow. */
export function tightenEgressPolicy(current: EgressPolicy, next: EgressPolicy): EgressPolicy {
  if (!current.restricted) return next;
  if (!next.restricted) return current;
  const domains = [
    ...next.allowedDomains.filter((domain) => allowsDomain(current, domain)),
    ...current.allowedDomains.filter((domain) => allowsDomain(next, domain)),
  ];
  const destinations = [
    ...next.allowedTcpDestinations.filter((one) => allowsTcp(current, one)),
    ...current.allowedTcpDestinations.filter((one) => allowsTcp(next, one)),
  ];
  return {
    restricted: true,
    allowedDomains: [...new Set(domains)],
    allowedTcpDestinations: [
      ...new Map(destinations.map((one) => [`${one.cidr}:${one.port}`, one])).values(),
    ],
  };
}
