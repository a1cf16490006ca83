import type { ServerAgent } from '../../../contracts/host/serverRoster.ts';
import type { Clock } from '../../../foundation/clock.ts';
import type { OrvoBotAgent } from '../../../proto/duzaziru/v1/agents_pb.js';
import type { BackendAccess } from '../../accounts/backend/backendAccess.ts';
import type { PhotoReference } from '../clients/agentFacts.ts';
import { readServerRoster } from './readServerRoster.ts';
import type { LogServerRosterReads } from './rosterReadLog.ts';
import { createRuntimeCapabilitiesCache, identityKeyOf } from './runtimeCapabilities.ts';
import { toServerAgentRecord } from './serverAgentRecord.ts';
import { createServerAgentRoster, type ServerAgentRoster } from './serverAgentRoster.ts';

/** Gives each account and team a roster of its own, so that nobody is answered with another's Bots. */
export interface ServerRosters {
  /** Get the roster before a change is sent: somebody else may be signed in when it is answered. */
  of(access: BackendAccess): Promise<ServerAgentRoster>;
  /** Makes a change that the backend answers with the Bot's record, and folds that into the roster. */
  edit(access: BackendAccess, change: () => Promise<OrvoBotAgent>): Promise<ServerAgent>;
  /** For a change whose answer doesn't say what has become of the Bot. */
  outdatedBy<Answer>(change: Promise<Answer>): Promise<Answer>;
}

export function createServerRosters({
  clock,
  photoOf,
  logServerRosterReads,
}: {
  clock: Clock;
  photoOf: PhotoReference;
  logServerRosterReads?: LogServerRosterReads | undefined;
}): ServerRosters {
  const capabilities = createRuntimeCapabilitiesCache();
  let current: { identity: string; roster: ServerAgentRoster } | null = null;

  const of = async (access: BackendAccess) => {
    const identity = await identityKeyOf(access);
    if (current?.identity !== identity) {
      const read = () => readServerRoster(access, { capabilities, photoOf });
      const now = () => clock.monotonicNow();
      current = { identity, roster: createServerAgentRoster({ read, now, logRead: logServerRosterReads }) };
    }
    return current.roster;
  };

  return {
    of,
    async edit(access, change) {
      const roster = await of(access);
      try {
        const agent = toServerAgentRecord(await change(), { photoOf });
        roster.applyAgentUpsert(agent);
        return agent;
      } catch (error) {
        // Perhaps only the answer was lost.
        roster.noteRosterChanged();
        throw error;
      }
    },
    outdatedBy: (change) => change.finally(() => current?.roster.noteRosterChanged()),
  };
}
