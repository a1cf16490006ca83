import { existsSync, rmSync } from 'node:fs';
import type { DaemonGatewayConnection } from '../../contracts/daemon/gatewayConnection.ts';
import { createStaleGuard } from '../../foundation/tasks/staleGuard.ts';
import { areJsonValuesEqual } from '../../foundation/validate/json.ts';
import { isOneOf } from '../../foundation/validate/records.ts';
import { HostRefusedError } from '../hostRefusedError.ts';
import type { SupervisorContext } from './supervisorContext.ts';

const REFUSALS = ['access_denied', 'box_blocked', 'no_storage'] as const;
export type ConnectionRefusal = (typeof REFUSALS)[number];

/** Tells the daemon the way to the box. Only the newest refresh writes. */
export function createConnectionFile({ control, paths, clock, deadline, writeSealed }: SupervisorContext) {
  const refreshes = createStaleGuard();
  let written: DaemonGatewayConnection | undefined;
  /** A refresh waits until it is due, since each one is a call to the backend. */
  let dueAtMs = 0;

  return {
    isDue: () => clock.now() >= dueAtMs || !existsSync(paths.connectionPath),
    /** Called when the box may have changed. */
    makeDue() {
      dueAtMs = 0;
    },
    /** `unknown`: the box is out of reach for now, which changes nothing. */
    async refresh(): Promise<'resolved' | 'unknown' | ConnectionRefusal> {
      const isStale = refreshes.supersede();
      dueAtMs = 0;
      try {
        const found = await deadline.run((signal) =>
          control.resolveGatewayConnection({ path: 'local-exec-refresh' }, signal),
        );
        const { baseUrl, bearer, token, headers, routeAccountScope, authorizationRefreshAtMs } = found;
        const connection = { baseUrl, token: bearer ?? token, headers, accountScope: routeAccountScope };
        const stands = areJsonValuesEqual(connection, written) && existsSync(paths.connectionPath);
        if (!stands && (await writeSealed(paths.connectionPath, connection, isStale))) written = connection;
        if (isStale()) return 'unknown';
        dueAtMs = authorizationRefreshAtMs ?? Infinity;
        return 'resolved';
      } catch (error) {
        const kind = error instanceof HostRefusedError ? error.failure.transportKind : undefined;
        return !isStale() && isOneOf(REFUSALS, kind) ? kind : 'unknown';
      }
    },
    dropRefreshes: refreshes.invalidate,
    remove() {
      refreshes.invalidate();
      rmSync(paths.connectionPath, { force: true });
    },
  };
}
