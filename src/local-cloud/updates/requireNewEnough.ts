import { Code, ConnectError, type HandlerContext } from '@connectrpc/connect';
import { backendHeaders, type FailureHint } from '../../contracts/host/backendWire.ts';
import type { Habits } from '../parts.ts';

/** Refuses an app that must be updated first, until it has the version on offer. */
export function requireNewEnough({ updates }: Habits, { requestHeader }: HandlerContext): void {
  // What follows the "+" tells builds of one version apart.
  const [version] = requestHeader.get(backendHeaders.clientVersion)?.split('+') ?? [];
  if (!updates?.refusesApp || version === updates.version) return;
  const hint: FailureHint = 'TAMB_CLIENT_UPDATE_REQUIRED';
  throw new ConnectError('This version of the app is too old.', Code.FailedPrecondition, {
    [backendHeaders.failureHint]: hint,
  });
}
