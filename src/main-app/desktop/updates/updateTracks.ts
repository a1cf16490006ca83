import { UPDATE_TRACKS, type UpdateTrack } from '../../../contracts/host/updateStatus.ts';
import type { UpdatePolicy } from './updatePolicy.ts';

const INTERNAL_TRACKS: readonly UpdateTrack[] = ['dogfood'];

export const selectableTracks = ({ unlocksInternalTracks }: UpdatePolicy): UpdateTrack[] =>
  UPDATE_TRACKS.filter((track) => unlocksInternalTracks || !INTERNAL_TRACKS.includes(track));

export function effectiveTrackOf(
  policy: UpdatePolicy,
  chosen: UpdateTrack | null,
  buildDefault: UpdateTrack | null,
): UpdateTrack {
  const allowed = selectableTracks(policy).find((track) => track === chosen);
  return policy.managedTrack ?? allowed ?? buildDefault ?? 'stable';
}
