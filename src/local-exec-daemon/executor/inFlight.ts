import type { Respond } from './executorResponse.ts';
import type { PermissionGate } from './permissionGate.ts';
import type { RequestOrigin } from './requestOrigin.ts';

export const CANCELLED = 'The request was cancelled.';

/** What a handler gets besides the request that it serves. */
export interface InFlight {
  origin: RequestOrigin;
  gate: PermissionGate;
  /** Aborts when the request is cancelled, or the executor closes. */
  signal: AbortSignal;
  respond: Respond;
}
