import type { PrReviewPreferences } from '../../../contracts/host/methods/privacy.ts';
import { PrReviewOpenDestination } from '../../../proto/duzaziru/v1/agent_shared_pb.js';
import type { BackendAccess } from '../backend/backendAccess.ts';
import { fetchTeamMemberPolicy } from './teamPolicy.ts';

const destinations = new Map<PrReviewOpenDestination | undefined, PrReviewPreferences['destination']>([
  [PrReviewOpenDestination.GITHUB, 'github'],
  [PrReviewOpenDestination.GRAPHITE, 'graphite'],
  [PrReviewOpenDestination.STELLUN, 'stellun'],
]);

export async function fetchPrReviewPreferences(access: BackendAccess): Promise<PrReviewPreferences> {
  const { prReviewDestination } = await fetchTeamMemberPolicy(access);
  return { destination: destinations.get(prReviewDestination) ?? null };
}
