import { lookup as lookupBySystem } from 'node:dns/promises';
import { isIP } from 'node:net';
import type { Clock } from '../../foundation/clock.ts';
import { isForbiddenAddress } from '../../foundation/network/publicAddresses.ts';
import { createDeadlinePolicy } from '../../foundation/timing/deadline.ts';
import { LinkPreviewRefusal, normalizedHostOf, parseSafeLinkPreviewUrl } from './publicUrl.ts';

export interface ConnectTarget {
  /** The address that passed the test. The name is never looked up again: it may answer differently. */
  connectHost: string;
  hostHeader: string;
  /** Absent for an address literal. */
  servername?: string;
}

export interface Resolver {
  lookup?: (host: string) => Promise<readonly { address: string }[]>;
  clock?: Clock;
}

const LOOKUP_TIMEOUT_MS = 3000;

const lookupAll = (host: string) => lookupBySystem(host, { all: true, order: 'verbatim' });

/** Refuses a name if any of its addresses is forbidden. */
export async function resolvePublicAddresses(
  given: URL,
  { lookup = lookupAll, clock }: Resolver = {},
): Promise<ConnectTarget> {
  const url = parseSafeLinkPreviewUrl(given.href);
  const host = normalizedHostOf(url);
  if (isIP(host) !== 0) return { connectHost: host, hostHeader: url.host };

  const deadline = createDeadlinePolicy({ name: 'link-preview.lookup', timeoutMs: LOOKUP_TIMEOUT_MS, clock });
  const addresses = (await deadline.run(() => lookup(host))).map(({ address }) => address);
  const [first] = addresses;
  if (first === undefined) throw new LinkPreviewRefusal('Link preview hostname did not resolve.');
  if (addresses.some(isForbiddenAddress))
    throw new LinkPreviewRefusal('Link preview hostname resolves to a non-public address.');
  return { connectHost: first, hostHeader: url.host, servername: host };
}
