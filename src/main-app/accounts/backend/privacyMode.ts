import { accountScopeOfToken } from '../../../foundation/model/accounts/accountScope.ts';
import { PrivacyMode } from '../../../proto/duzaziru/v1/account_pb.js';
import { type BackendClientDeps, type CreateBackendClient, readPrivacyMode } from './backendClient.ts';

const knownModes: readonly PrivacyMode[] = [
  PrivacyMode.NO_STORAGE,
  PrivacyMode.NO_TRAINING,
  PrivacyMode.USAGE_DATA_TRAINING_ALLOWED,
  PrivacyMode.USAGE_CODEBASE_TRAINING_ALLOWED,
];

/** What may be kept of the signed-in user's data. Undefined when that can't be told. */
export async function readCurrentPrivacyMode(
  access: BackendClientDeps,
  createBackendClient?: CreateBackendClient,
): Promise<PrivacyMode | undefined> {
  const { backend, fetch } = access;
  const readSession = async () => {
    const [accessToken, teamId] = await Promise.all([
      access.getAccessToken({ backendUrl: backend.backendUrl }),
      access.getTeamId(),
    ]);
    return { accessToken, teamId, scope: accountScopeOfToken({ accessToken }) };
  };
  try {
    const [{ accessToken, teamId, scope }, machineId] = await Promise.all([
      readSession(),
      access.getMachineId(),
    ]);
    const mode = await readPrivacyMode(
      { backend, fetch, accessToken, machineId, teamId },
      createBackendClient,
    );
    const now = await readSession();
    const isSame = now.scope === scope && now.teamId === teamId;
    if (!isSame || mode === undefined) return undefined;
    // A mode that this version doesn't know may be stricter than all others.
    return knownModes.includes(mode) ? mode : PrivacyMode.NO_STORAGE;
  } catch {
    return undefined;
  }
}
