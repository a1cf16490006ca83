import { accountScopeOfToken } from '../../../foundation/model/accounts/accountScope.ts';
import {
  type OrvoBotRuntimeCapabilities,
  RuntimeCapabilitiesMethods,
} from '../../../proto/duzaziru/v1/runtime_capabilities_pb.js';
import { serviceOf } from '../../../proto/serviceOf.ts';
import type { BackendAccess } from '../../accounts/backend/backendAccess.ts';
import { botClient } from '../clients/botClient.ts';

/** What the backend can do for the signed-in user, asked once for each account and team. */
export interface RuntimeCapabilitiesCache {
  isServerRosterEnabled(access: BackendAccess): Promise<boolean>;
  /** Whether a new Bot is made on the server. */
  isTemporalCreationEnabled(access: BackendAccess): Promise<boolean>;
}

const CapabilitiesService = serviceOf('duzaziru.v1.OrvoBotService', RuntimeCapabilitiesMethods);

export function createRuntimeCapabilitiesCache(): RuntimeCapabilitiesCache {
  let entry: { key: string; reading: Promise<OrvoBotRuntimeCapabilities | undefined> } | null = null;

  const read = async (access: BackendAccess) => {
    const key = await identityKeyOf(access);
    if (entry?.key !== key) {
      const { service, callOptions } = botClient(CapabilitiesService, { access });
      const reading = service().getOrvoBotRuntimeCapabilities({}, callOptions);
      entry = { key, reading: reading.then(({ capabilities }) => capabilities) };
    }
    const asked = entry;
    let capabilities: OrvoBotRuntimeCapabilities | undefined;
    try {
      capabilities = await asked.reading;
    } finally {
      // What couldn't be learned is asked again.
      if (!capabilities && entry === asked) entry = null;
    }
    return capabilities;
  };
  return {
    isServerRosterEnabled: async (access) => (await read(access))?.durableIdentityEnabled === true,
    isTemporalCreationEnabled: async (access) => (await read(access))?.temporalCreationEnabled === true,
  };
}

/** What the backend answers for one key says nothing about another. */
export async function identityKeyOf({ backend, getAccessToken, getTeamId }: BackendAccess): Promise<string> {
  const { backendUrl } = backend;
  const [accessToken, teamId] = await Promise.all([getAccessToken({ backendUrl }), getTeamId()]);
  return JSON.stringify([backendUrl, accountScopeOfToken({ accessToken }), teamId]);
}
