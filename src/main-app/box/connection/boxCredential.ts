import { reportDesktopEdgeFailure } from '../../../foundation/errors/edgeFailures.ts';
import { getTambBackendClientHeaders } from '../../../foundation/model/addresses/clientEnvironment.ts';
import { isUnknownRecord } from '../../../foundation/validate/records.ts';
import type { BackendAccess } from '../../accounts/backend/backendAccess.ts';
import { encodeHeaderValues } from '../../accounts/backend/requestHeaders.ts';
import { backendHeaders } from '../../../contracts/host/backendWire.ts';

export interface BoxCredential {
  credential: string;
  expiresAtMs?: number;
}

const CREDENTIAL_PATH = '/local-exec/credential';
const TIMEOUT_MS = 30_000;

/**
 * Asks for the credential that the daemon exchanges for a way to the box. Null when there is none, which is reported.
 */
export async function issueBoxCredential(
  { backend, fetch }: Pick<BackendAccess, 'backend' | 'fetch'>,
  { accessToken, teamId }: { accessToken: string; teamId?: number | undefined },
  baseUrl: string,
): Promise<BoxCredential | null> {
  let reply: Response;
  try {
    reply = await fetch(new URL(CREDENTIAL_PATH, baseUrl), {
      method: 'POST',
      redirect: 'error',
      signal: AbortSignal.timeout(TIMEOUT_MS),
      headers: encodeHeaderValues({
        ...getTambBackendClientHeaders(backend),
        authorization: `Bearer ${accessToken}`,
        'content-type': 'application/json',
        ...(teamId !== undefined && { [backendHeaders.teamId]: String(teamId) }),
        [backendHeaders.ghostMode]: 'true',
      }),
      body: '{}',
    });
  } catch (error) {
    reportDesktopEdgeFailure('local-exec', 'credential-post', error);
    return null;
  }
  if (!reply.ok) return null;
  const body: unknown = await reply.json().catch(() => undefined);
  if (!isUnknownRecord(body)) {
    const failure = new Error('local-exec credential body is not an object');
    reportDesktopEdgeFailure('local-exec', 'parse', failure);
    return null;
  }
  const { credential, expiresAtMs } = body;
  if (typeof credential !== 'string' || credential === '') return null;
  return { credential, ...(typeof expiresAtMs === 'number' && { expiresAtMs }) };
}
