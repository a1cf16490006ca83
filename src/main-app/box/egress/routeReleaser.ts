// A box that has used this computer as its way out keeps waiting for it until it is released. Each such route is
// `committed`, or pending release: `due`, or `deferred` after a failed attempt until the box is reached again.
import type { CommitRecord } from './commitRecord.ts';
import type { BoxConnection } from './tunnelUrl.ts';

export type ReleaseSettlement = 'released' | 'held-by-another-client' | 'retry' | 'withdrawn';

export interface RouteReleaser {
  commit(connection: BoxConnection): void;
  /** Makes the release of this route due, by the newest connection to its box. */
  include(connection: BoxConnection): void;
  /** Makes the release of every route due. */
  request(): void;
  cancel(): void;
  /** Whether the request is on the wire, and can't be taken back. */
  isReleasing(connection: BoxConnection): boolean;
  flush(): void;
}

export function createRouteReleaser(deps: {
  record: CommitRecord;
  releaseCommittedBox(connection: BoxConnection, onSending: () => void): Promise<ReleaseSettlement>;
  onSettled(): void;
  log(line: string): void;
}): RouteReleaser {
  const { record, log } = deps;
  const routes = new Map<string, { connection: BoxConnection; state: 'committed' | 'due' | 'deferred' }>();
  const releases = new Map<string, 'waiting' | 'sending'>();

  const release = async (connection: BoxConnection) => {
    const { url } = connection;
    releases.set(url, 'waiting');
    const settlement = await deps
      .releaseCommittedBox(connection, () => releases.set(url, 'sending'))
      .catch(() => 'retry' as const);
    releases.delete(url);
    const route = routes.get(url);
    if (settlement === 'released' || settlement === 'held-by-another-client') {
      routes.delete(url);
      record.delete(url);
    }
    if (settlement === 'held-by-another-client')
      log("egress-tunnel: another desktop holds the box's tunnel; leaving the route to it");
    if (settlement === 'retry' && route?.state === 'due') {
      log('egress-tunnel: the box did not release the route; retrying on the next reconnect');
      // Each settlement leads to a flush, which would try again without a pause. Only a newer connection may do that.
      if (route.connection === connection) route.state = 'deferred';
    }
    deps.onSettled();
  };

  return {
    commit(connection) {
      routes.set(connection.url, { connection, state: 'committed' });
      record.add(connection.url);
    },
    include: (connection) => void routes.set(connection.url, { connection, state: 'due' }),
    request() {
      for (const route of routes.values()) route.state = 'due';
    },
    cancel() {
      for (const route of routes.values()) route.state = 'committed';
    },
    isReleasing: ({ url }) => releases.get(url) === 'sending',
    flush() {
      for (const [url, { connection, state }] of routes)
        if (state === 'due' && !releases.has(url)) void release(connection);
    },
  };
}
