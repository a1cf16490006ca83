import type { Duplex } from 'node:stream';
import { authorityOf } from '../../../foundation/network/hosts.ts';
import type { Stop } from '../../../foundation/ports/listeners.ts';

export interface Lease {
  /** For an address that a stranger has given. */
  mustBePublic: boolean;
}

/** Who may be reached just now, and by which connections. */
export interface Leases {
  /** A host that begins with `*.` stands for all below it. */
  take(url: URL, lease: Lease): Stop;
  /** For sites that the user works in, which fetch from wherever they like. */
  takeAnyPublic(): Stop;
  /** Null while no lease covers this host and port. An admitted connection ends with the last lease that covers it. */
  admit(url: URL, connection: Duplex): Lease | null;
}

/** The browser fetches its dictionaries there, the same way as a page's image, so no lease opens this host. */
const BROWSER_HOSTS = ['redirector.gvt1.com'];

const ANY = '*';

/** By which names a host may be let in: `a.b.example:443`, `*.b.example:443`, `*.example:443`, and `*`. */
function namesOf(authority: string): string[] {
  const labels = authority.split('.');
  const parents = labels.slice(1).map((_, index) => `*.${labels.slice(index + 1).join('.')}`);
  return [authority, ...parents, ANY];
}

export function createLeases(): Leases {
  const held = new Map<string, Set<Lease>>();
  const connections = new Map<Duplex, Lease & { authority: string }>();

  const leaseFor = (authority: string): Lease | null => {
    const name = namesOf(authority).find((one) => held.has(one));
    const leases = name === undefined ? null : held.get(name);
    return leases ? { mustBePublic: [...leases].every(({ mustBePublic }) => mustBePublic) } : null;
  };
  const closeUncovered = () => {
    for (const [connection, { authority, mustBePublic }] of connections) {
      const left = leaseFor(authority);
      // If a connection didn't have to be public, nobody has checked where it leads.
      if (!left || (left.mustBePublic && !mustBePublic)) connection.destroy();
    }
  };
  const take = (authority: string, wanted: Lease): Stop => {
    const leases = held.get(authority) ?? new Set();
    const lease = { ...wanted };
    held.set(authority, leases.add(lease));
    return () => {
      if (!leases.delete(lease)) return;
      if (leases.size === 0) held.delete(authority);
      closeUncovered();
    };
  };

  return {
    take: (url, lease) => take(authorityOf(url), lease),
    takeAnyPublic: () => take(ANY, { mustBePublic: true }),
    admit(url, connection) {
      const authority = authorityOf(url);
      const lease = BROWSER_HOSTS.includes(url.hostname) ? null : leaseFor(authority);
      if (!lease) return null;
      connections.set(connection, { ...lease, authority });
      connection.once('close', () => connections.delete(connection));
      return lease;
    },
  };
}
