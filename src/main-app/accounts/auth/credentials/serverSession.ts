import type { Clock } from '../../../../foundation/clock.ts';
import {
  reportDesktopEdgeFailure,
  reportDesktopEdgeFailureClass,
} from '../../../../foundation/errors/edgeFailures.ts';
import { createDeadlinePolicy } from '../../../../foundation/timing/deadline.ts';
import { authPaths } from '../../../../contracts/host/backendWire.ts';
import { postAuth } from '../authRequest.ts';

/** Ends a session on the backend, so that a copy of its tokens is worth nothing. Not awaited: it may take long. */
export type EndServerSession = (accessToken: string) => void;

const LOGOUT_TIMEOUT_MS = 15_000;

export function createEndServerSession(deps: {
  backendUrl: () => string;
  fetch: typeof globalThis.fetch;
  clock: Clock;
}): EndServerSession {
  const { backendUrl, fetch, clock } = deps;
  const deadline = createDeadlinePolicy({
    name: 'mivren-auth-logout',
    timeoutMs: LOGOUT_TIMEOUT_MS,
    clock,
  });
  const end = async (accessToken: string) => {
    const headers = { authorization: `Bearer ${accessToken}` };
    const { status, isOk } = await deadline.run((signal) =>
      postAuth(fetch, { backendUrl: backendUrl(), path: authPaths.logout, headers, signal }),
    );
    if (!isOk) reportDesktopEdgeFailureClass('mivren-auth', 'session-revoke', `http_${status}`);
  };
  return (accessToken) =>
    void end(accessToken).catch((error: unknown) =>
      reportDesktopEdgeFailure('mivren-auth', 'session-revoke', error),
    );
}
