import type { UpdateTrack } from '../../../contracts/host/updateStatus.ts';
import { DAY_MS } from '../../../foundation/timing/durations.ts';
import { compareVersions, isNewerVersion, isReleaseVersion } from './versions.ts';

/** What the maker decides from outside, for this user. */
export interface UpdatePolicy {
  /** Takes the choice from the user. */
  managedTrack: UpdateTrack | null;
  unlocksInternalTracks: boolean;
  /** Older versions can't be used any more. */
  minimumVersion: string | null;
  /** Builds older than this many days can't be used either, once there is a newer one. */
  longestBuildAgeDays: number | null;
  /** False while these are the values of an earlier run. */
  isLive: boolean;
}

export interface RequirementFacts {
  policy: Pick<UpdatePolicy, 'minimumVersion' | 'longestBuildAgeDays'>;
  currentVersion: string;
  currentBuiltAt?: string | undefined;
  /** The backend has refused to answer this version. */
  isRefusedByBackend: boolean;
  /** By the feed's latest answer. */
  offeredVersion: string | null;
  nowMs: number;
}

/** Why this version can't be used any more. */
export interface Requirement {
  minimumVersion: string | null;
  isRefusedOrTooOld: boolean;
}

export function requirementOf(facts: RequirementFacts): Requirement | null {
  const { policy, currentVersion, currentBuiltAt, offeredVersion } = facts;
  const isBelow = (version: string | null): version is string =>
    version !== null &&
    isReleaseVersion(version) &&
    isReleaseVersion(currentVersion) &&
    isNewerVersion(version, currentVersion);
  const ageMs = currentBuiltAt === undefined ? 0 : facts.nowMs - Date.parse(currentBuiltAt);
  const isTooOld =
    policy.longestBuildAgeDays !== null &&
    ageMs > policy.longestBuildAgeDays * DAY_MS &&
    isBelow(offeredVersion);
  const requirement = {
    minimumVersion: isBelow(policy.minimumVersion) ? policy.minimumVersion : null,
    isRefusedOrTooOld: facts.isRefusedByBackend || isTooOld,
  };
  return requirement.minimumVersion !== null || requirement.isRefusedOrTooOld ? requirement : null;
}

/** Whether the package manager's version wouldn't do: then the command to update leads nowhere. */
export function isPackageManagerBehind(facts: RequirementFacts, candidate: string): boolean {
  const requirement = requirementOf(facts);
  if (!requirement) return false;
  const isBelow = (version: string | null) => version !== null && compareVersions(candidate, version) < 0;
  return (
    compareVersions(candidate, facts.currentVersion) <= 0 ||
    isBelow(requirement.minimumVersion) ||
    (requirement.isRefusedOrTooOld && isBelow(facts.offeredVersion))
  );
}
