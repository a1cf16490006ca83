import { UserProfileMethods } from '../../../proto/duzaziru/v1/user_profile_pb.js';
import { serviceOf } from '../../../proto/serviceOf.ts';
import type { TermsRecord } from '../../../contracts/host/accountAccess.ts';
import type { BackendAccess } from '../backend/backendAccess.ts';
import { createTambMivrenBackendClient } from '../backend/backendClient.ts';
import { shortTimeout } from './dashboard.ts';

const OrvoBotService = serviceOf('duzaziru.v1.OrvoBotService', UserProfileMethods);
const client = (access: BackendAccess) => createTambMivrenBackendClient(OrvoBotService, access);

/** Whether the user has seen the terms, in the team that they work in. */
export async function fetchTermsRecord(access: BackendAccess): Promise<TermsRecord> {
  const teamId = await access.getTeamId();
  return termsRecordOf(await client(access).getOrvoBotTermsSeen({ teamId }, shortTimeout));
}

export const markTermsSeen = async (access: BackendAccess): Promise<TermsRecord> =>
  termsRecordOf(await client(access).markOrvoBotTermsSeen({}, shortTimeout));

const termsRecordOf = ({ termsSeenAtMs = 0n }: { termsSeenAtMs?: bigint }): TermsRecord => ({
  seenAtMs: termsSeenAtMs > 0n ? Number(termsSeenAtMs) : null,
});
