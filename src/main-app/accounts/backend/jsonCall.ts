import { readPrivacyMode } from './backendClient.ts';
import type { BackendAccess } from './backendAccess.ts';
import { resolveBackendAuth } from './authResolution.ts';
import { ghostModeOf } from './privacyModeCache.ts';
import { backendRequestHeaders, encodeHeaderValues } from './requestHeaders.ts';

/** Calls a service of the backend that only speaks JSON. */
export async function postJson(
  access: BackendAccess,
  path: string,
  body: unknown,
  signal?: AbortSignal,
): Promise<Response> {
  return access.fetch(new URL(path, access.backend.backendUrl), {
    method: 'POST',
    headers: await headersFor(access),
    body: JSON.stringify(body),
    ...(signal && { signal }),
  });
}

async function headersFor(access: BackendAccess): Promise<Record<string, string>> {
  const { backend, fetch } = access;
  const [auth, machineId] = await Promise.all([resolveBackendAuth(access), access.getMachineId()]);
  const ghostMode =
    auth.mode === 'anonymous'
      ? 'true'
      : ghostModeOf(
          await readPrivacyMode({
            backend,
            fetch,
            accessToken: auth.accessToken,
            machineId,
            teamId: auth.teamId,
          }),
        );
  return {
    ...encodeHeaderValues(backendRequestHeaders({ backend, auth, machineId, ghostMode })),
    'content-type': 'application/json',
    'connect-protocol-version': '1',
  };
}
