import { isIP } from 'node:net';
import { findSystemErrno } from '../../../../foundation/errors/errorCause.ts';
import type { PrivateRange } from '../../../../foundation/network/publicAddresses.ts';
import { classifyEgressAddress } from './addressClass.ts';
import { allowsAddress, allowsDomain, type EgressPolicy } from './egressPolicy.ts';
import type { PrivateDestinations } from './privateDestinations.ts';

export interface PrivateRefusal {
  refusal: 'forbidden' | 'policy_pending' | 'not_allowlisted';
  addressClass: 'reserved' | PrivateRange['label'];
}

export type EgressDecision =
  | { kind: 'address'; address: string }
  | ({ kind: 'refused' } & PrivateRefusal)
  /** A restricted policy doesn't name it. */
  | { kind: 'unlisted' }
  | { kind: 'unresolvable' };

export interface DestinationRules {
  policy: EgressPolicy;
  /** For development: every address counts as public. */
  allowPrivate: boolean;
  readPrivateDestinations(): PrivateDestinations;
  /** Set where only IPv4 may be used. */
  family?: 4 | undefined;
  lookupHost(host: string, family?: 4): Promise<readonly { address: string }[]>;
  onResolveFailure(error: unknown): void;
}

const NO_IPV4_ADDRESS = ['ENODATA', 'EAI_NODATA', 'EAI_ADDRFAMILY'];

/** The caller dials the address that was judged. The name is never looked up again: it may answer differently. */
export async function resolveEgressDestination(
  { host, port }: { host: string; port: number },
  rules: DestinationRules,
): Promise<EgressDecision> {
  const { policy, allowPrivate } = rules;
  const isListedName = allowsDomain(policy, host);
  const mayBeListed =
    isListedName ||
    policy.allowedTcpDestinations.some((listed) => listed.port === port) ||
    rules.readPrivateDestinations().grants.length > 0;
  // Even a lookup carries the name out of the user's network.
  if (!mayBeListed && isIP(host) === 0) return { kind: 'unlisted' };

  const addresses = await addressesOf(host, rules);
  const privateDestinations = rules.readPrivateDestinations();
  const isGranted = (address: string) =>
    classifyEgressAddress(address).kind === 'private' && privateDestinations.admits(host, address);
  let firstRefusal: EgressDecision | undefined;
  for (const address of addresses) {
    const decision = decideEgressDestination(host, address, allowPrivate, privateDestinations);
    if (decision.kind !== 'address') firstRefusal ??= decision;
    else if (isListedName || allowsAddress(policy, address, port) || isGranted(address)) return decision;
    else firstRefusal ??= { kind: 'unlisted' };
  }
  return firstRefusal ?? { kind: 'unresolvable' };
}

function decideEgressDestination(
  host: string,
  address: string,
  allowPrivate: boolean,
  privateDestinations: PrivateDestinations,
): EgressDecision {
  if (allowPrivate || privateDestinations.admits(host, address)) return { kind: 'address', address };
  const found = classifyEgressAddress(address);
  if (found.kind !== 'private') return { kind: 'refused', refusal: 'forbidden', addressClass: 'reserved' };
  const refusal = privateDestinations.isPending ? 'policy_pending' : 'not_allowlisted';
  return { kind: 'refused', refusal, addressClass: found.range.label };
}

async function addressesOf(host: string, rules: DestinationRules): Promise<string[]> {
  const { family } = rules;
  if (isIP(host) !== 0) return family && isIP(host) !== family ? [] : [host];
  try {
    return (await rules.lookupHost(host, family)).map(({ address }) => address);
  } catch (error) {
    const code = findSystemErrno(error) ?? '';
    if (code !== 'ENOTFOUND' && !(family && NO_IPV4_ADDRESS.includes(code))) rules.onResolveFailure(error);
    return [];
  }
}
