import { TambError, type TambErrorRecord } from '../../../../foundation/errors/tambError.ts';
import { DAY_MS, HOUR_MS, MINUTE_MS } from '../../../../foundation/timing/durations.ts';
import { withoutAbsent } from '../../../../foundation/withoutAbsent.ts';
import type { UpdateApplyRecord } from './applyMarker.ts';

const LONGEST_MARKER_AGE_MS = 14 * DAY_MS;
/** After a longer gap, somebody has started the app by hand. */
const LATE_RELAUNCH_MS = 2 * MINUTE_MS;
const GAP_BUCKETS_MS = [5_000, 15_000, 30_000, MINUTE_MS, LATE_RELAUNCH_MS, 10 * MINUTE_MS, HOUR_MS, DAY_MS];

export type SettledOutcome = 'spawned' | 'confirmed' | 'confirmed_late' | 'stale_version' | 'marker_orphaned';

type BaseFields = Pick<UpdateApplyRecord, 'mechanism' | 'targetVersion' | 'fromVersion' | 'trigger'>;

export interface UpdateSettlement
  extends BaseFields,
    Partial<Pick<UpdateApplyRecord, 'phase' | 'attempt' | 'quitForUpdate' | 'shipitJobPresent'>> {
  outcome: SettledOutcome;
  durationMs?: number;
  relaunchGapBucketMs?: number;
  error?: TambErrorRecord;
}

/** What became of the update that an earlier run of the app has tried. */
export function decideUpdateApplySettlement(
  marker: UpdateApplyRecord,
  runningVersion: string,
  nowMs: number,
): UpdateSettlement[] {
  const { phase, mechanism, targetVersion, fromVersion, trigger } = marker;
  const { attempt, quitForUpdate, shipitJobPresent } = marker;
  const durationMs = Math.max(0, nowMs - (marker.requestedAtMs ?? marker.stagedAtMs));
  const base = { mechanism, targetVersion, fromVersion, ...withoutAbsent({ trigger }) };
  const settled = (
    outcome: SettledOutcome,
    more: Pick<UpdateSettlement, 'relaunchGapBucketMs' | 'error'> = {},
  ): UpdateSettlement => ({
    outcome,
    ...base,
    phase,
    durationMs,
    ...withoutAbsent({ attempt, quitForUpdate, shipitJobPresent }),
    ...more,
  });

  const isKnownVersion = runningVersion === targetVersion || runningVersion === fromVersion;
  if (durationMs > LONGEST_MARKER_AGE_MS || !isKnownVersion) return [settled('marker_orphaned')];
  const before: UpdateSettlement[] = phase === 'spawned' ? [{ outcome: 'spawned', ...base }] : [];

  if (runningVersion === targetVersion) {
    if (phase === 'staged') return [settled('confirmed')];
    const relaunchGapBucketMs = GAP_BUCKETS_MS.find((limit) => durationMs <= limit) ?? LONGEST_MARKER_AGE_MS;
    if (durationMs <= LATE_RELAUNCH_MS || trigger === 'quit')
      return [...before, settled('confirmed', { relaunchGapBucketMs })];
    const error = TambError.updateAutoRelaunchFailed();
    return [...before, settled('confirmed_late', { relaunchGapBucketMs, error })];
  }
  if (phase === 'staged') {
    // Builds of the other mechanisms wait for a quit that installs them, and may go on waiting.
    if (mechanism !== 'squirrel') return [];
    return [settled('stale_version', { error: TambError.updateStagedNotAdopted() })];
  }
  return [...before, settled('stale_version', { error: failureOf(marker) })];
}

function failureOf({ phase, mechanism, spawnErrno: errno }: UpdateApplyRecord): TambErrorRecord {
  if (phase !== 'spawn_failed') return TambError.updateApplyIncomplete();
  return mechanism === 'appimage'
    ? TambError.updateAppImageReplaceFailed({ errno })
    : TambError.updateInstallerSpawnFailed({ errno });
}
