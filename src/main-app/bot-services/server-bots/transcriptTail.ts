import { backendAccessForScope } from '../../accounts/backend/accountClients.ts';
import { resolveBackendAuth } from '../../accounts/backend/authResolution.ts';
import type { BackendAccess, FeatureGates } from '../../accounts/backend/backendAccess.ts';
import { readPrivacyMode } from '../../accounts/backend/backendClient.ts';
import { ghostModeOf } from '../../accounts/backend/privacyModeCache.ts';
import { backendRequestHeaders, encodeHeaderValues } from '../../accounts/backend/requestHeaders.ts';
import type { ServerBots } from '../../box/coordinator/controlExecutors.ts';

/** Lets the coordinator read transcripts from the backend, as the account that it serves. */
export const createTranscriptTailResolver =
  (deps: { access: BackendAccess; gates: FeatureGates }): ServerBots['resolveTranscriptTail'] =>
  async ({ account }) => {
    const legacyEnabled = deps.gates.checkFeatureGate('tamb_transcript_server_tail');
    const access = backendAccessForScope(deps.access, account.scope);
    const { backend, fetch } = access;
    const [auth, machineId] = await Promise.all([resolveBackendAuth(access), access.getMachineId()]);
    if (auth.mode === 'anonymous') return { enabled: false };
    const { accessToken, teamId } = auth;
    const ghostMode = ghostModeOf(await readPrivacyMode({ backend, fetch, accessToken, machineId, teamId }));
    return {
      enabled: true,
      legacyEnabled,
      baseUrl: backend.backendUrl,
      headers: encodeHeaderValues(backendRequestHeaders({ backend, auth, machineId, ghostMode })),
    };
  };
