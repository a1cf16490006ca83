import { randomUUID } from 'node:crypto';
import { type AccountScope, accountScopeOfToken } from '../../../foundation/model/accounts/accountScope.ts';
import { parseJsonOrUndefined } from '../../../foundation/validate/json.ts';
import { isKeyOf, isUnknownRecord } from '../../../foundation/validate/records.ts';
import { parseRetryAfterHeaderMs } from '../../../foundation/validate/retryAfter.ts';
import { backendHeaders } from '../../../contracts/host/backendWire.ts';
import { TambAuthSelectedTeamStateError, TambAuthSignInRequiredError } from '../auth/authErrors.ts';
import { type BackendAuthMode, signedInAs } from '../backend/authResolution.ts';
import type { BackendAccess } from '../backend/backendAccess.ts';
import { backendRequestHeaders, encodeHeaderValues } from '../backend/requestHeaders.ts';

export type ExperimentsProblem =
  | 'bootstrap_anonymous'
  | 'bootstrap_team_state_unavailable'
  | 'bootstrap_cache_read_failed'
  | 'bootstrap_cache_hydrate_failed'
  | 'bootstrap_cache_write_failed'
  | 'bootstrap_failed'
  | 'config_parse_failed'
  | 'override_write_failed';

export type LogProblem = (kind: ExperimentsProblem, error: unknown) => void;

export type BootstrapAnswer =
  /** `accountScope`: who asked; null for somebody unknown. Only the backend knows the user by the document's own id. */
  | { kind: 'answered'; config?: string; accountScope: AccountScope | null }
  | { kind: 'refused'; retryAfterMs: number | undefined };

const operatingSystems = {
  darwin: 'CLIENT_OPERATING_SYSTEM_MACOS',
  win32: 'CLIENT_OPERATING_SYSTEM_WINDOWS',
  linux: 'CLIENT_OPERATING_SYSTEM_LINUX',
};

/** Asks the backend what it has decided for the signed-in user, or for somebody unknown. */
export async function fetchExperimentsBootstrap(
  access: BackendAccess,
  { signal, log }: { signal: AbortSignal; log: LogProblem },
): Promise<BootstrapAnswer> {
  const { backend, fetch } = access;
  const [auth, machineId] = await Promise.all([readAuth(access, log), access.getMachineId()]);
  const { clientOS } = backend;
  const response = await fetch(new URL('duzaziru.v1.AnalyticsService/BootstrapStatsig', backend.backendUrl), {
    method: 'POST',
    headers: encodeHeaderValues({
      'content-type': 'application/json',
      ...backendRequestHeaders({ backend, auth, machineId, ghostMode: 'true' }),
      [backendHeaders.requestId]: randomUUID(),
    }),
    body: JSON.stringify(
      isKeyOf(operatingSystems, clientOS) ? { operatingSystem: operatingSystems[clientOS] } : {},
    ),
    redirect: 'error',
    signal,
  });
  if (!response.ok) {
    await response.body?.cancel();
    const retryAfter = response.headers.get(backendHeaders.retryAfter);
    return { kind: 'refused', retryAfterMs: parseRetryAfterHeaderMs(retryAfter, Date.now()) };
  }
  const body = parseJsonOrUndefined(await response.text());
  const config = isUnknownRecord(body) ? body.config : undefined;
  const accountScope = auth.mode === 'required' ? accountScopeOfToken(auth) : null;
  return { kind: 'answered', accountScope, ...(typeof config === 'string' && { config }) };
}

async function readAuth(access: BackendAccess, log: LogProblem): Promise<BackendAuthMode> {
  let accessToken: string;
  try {
    accessToken = await access.getAccessToken({ backendUrl: access.backend.backendUrl });
  } catch (error) {
    // Nobody is signed in, which is no problem.
    if (!(error instanceof TambAuthSignInRequiredError)) log('bootstrap_anonymous', error);
    return { mode: 'anonymous' };
  }
  try {
    return await signedInAs(accessToken, access);
  } catch (error) {
    if (error instanceof TambAuthSelectedTeamStateError) log('bootstrap_team_state_unavailable', error);
    throw error;
  }
}
