import type { Clock } from '../../../../foundation/clock.ts';
import {
  reportDesktopEdgeFailure,
  reportDesktopEdgeFailureClass,
} from '../../../../foundation/errors/edgeFailures.ts';
import { createDeadlinePolicy } from '../../../../foundation/timing/deadline.ts';
import { authPaths } from '../../../../contracts/host/backendWire.ts';
import { postAuth } from '../authRequest.ts';

/** Ends sessions on the backend, so that a copy of their tokens is worth nothing. */
export interface ServerSessions {
  /** Not awaited, since it may take long. Until `isReported` resolves, a report still needs the token. */
  end(accessToken: string, isReported?: Promise<void>): void;
  /** For a quit: no session that was to be ended outlives the app. */
  finish(): Promise<void>;
}

const REPORT_MS = 10_000;
const LAST_MS = 2_000;
const LOGOUT_TIMEOUT_MS = 15_000;

export function createServerSessions(deps: {
  backendUrl: () => string;
  fetch: typeof globalThis.fetch;
  clock: Clock;
}): ServerSessions {
  const { backendUrl, fetch, clock } = deps;
  const deadline = createDeadlinePolicy({
    name: 'mivren-auth-logout',
    timeoutMs: LOGOUT_TIMEOUT_MS,
    clock,
  });
  const reported = createDeadlinePolicy({ name: 'mivren-auth-logout-report', timeoutMs: REPORT_MS, clock });
  const last = createDeadlinePolicy({ name: 'mivren-auth-logout-last', timeoutMs: LAST_MS, clock });
  const quitting = new AbortController();
  const running = new Set<Promise<void>>();

  const end = async (accessToken: string, isReported?: Promise<void>) => {
    if (isReported) await reported.run(() => isReported, quitting.signal).catch(() => {});
    const headers = { authorization: `Bearer ${accessToken}` };
    const { status, isOk } = await deadline.run((signal) =>
      postAuth(fetch, { backendUrl: backendUrl(), path: authPaths.logout, headers, signal }),
    );
    if (!isOk) reportDesktopEdgeFailureClass('mivren-auth', 'session-revoke', `http_${status}`);
  };
  return {
    end(...session) {
      const ending = end(...session)
        .catch((error: unknown) => reportDesktopEdgeFailure('mivren-auth', 'session-revoke', error))
        .finally(() => running.delete(ending));
      running.add(ending);
    },
    async finish() {
      quitting.abort();
      await last.run(() => Promise.all(running)).catch(() => {});
    },
  };
}
