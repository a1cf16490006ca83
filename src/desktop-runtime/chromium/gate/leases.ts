import type { Duplex } from 'node:stream';
import { authorityOf } from '../../../foundation/network/hosts.ts';
import type { Stop } from '../../../foundation/ports/listeners.ts';

export interface Lease {
  /** For an address that a stranger has given. */
  mustBePublic: boolean;
}

/** Who may be reached just now, and by which connections. */
export interface Leases {
  take(url: URL, lease: Lease): Stop;
  /** Null while nobody holds one for this host and port. A connection that is let in ends with the last lease. */
  admit(url: URL, connection: Duplex): Lease | null;
}

/** The browser fetches its dictionaries there, by the same road as a page's image. */
const BROWSER_HOSTS = ['redirector.gvt1.com'];

// LATER(guests): published apps and the sign-in window need a lease for any public host.
export function createLeases(): Leases {
  const open = new Map<string, { leases: Set<Lease>; connections: Set<Duplex> }>();
  return {
    take(url, wanted) {
      const authority = authorityOf(url);
      const held = open.get(authority) ?? { leases: new Set(), connections: new Set() };
      const lease = { ...wanted };
      open.set(authority, held);
      held.leases.add(lease);
      return () => {
        if (!held.leases.delete(lease) || held.leases.size > 0) return;
        open.delete(authority);
        for (const connection of held.connections) connection.destroy();
      };
    },
    admit(url, connection) {
      const held = open.get(authorityOf(url));
      if (!held || BROWSER_HOSTS.includes(url.hostname)) return null;
      held.connections.add(connection);
      connection.once('close', () => held.connections.delete(connection));
      return { mustBePublic: [...held.leases].every(({ mustBePublic }) => mustBePublic) };
    },
  };
}
