import { readFileSync } from 'node:fs';
import { attemptSync } from '../../foundation/attemptSync.ts';
import { sumOf } from '../../foundation/sumOf.ts';
import { isProcessAlive } from '../../foundation/system/processAlive.ts';
import { isOneOf } from '../../foundation/validate/records.ts';
import type { SkevIdentity } from './rows.ts';
import type { MarkerDisk, SessionMarker } from './sessionMarkers.ts';
import { CHILD_KINDS, type SignalOf } from './signals.ts';

export type TellPreviousSession = (
  event: SignalOf<'previous_session'>,
  of: { sessionId: string; identity: SkevIdentity },
) => void;

/** Reports how each earlier run ended, once. Returns how many there were. */
export async function reportPreviousSessions({
  disk,
  appVersion,
  ownSessionId,
  hasEnded = hasSessionEnded,
  tell,
}: {
  disk: MarkerDisk;
  appVersion: string;
  ownSessionId: string;
  hasEnded?(marker: SessionMarker): boolean;
  tell: TellPreviousSession;
}): Promise<number> {
  const names = (await disk.list()).filter(({ sessionId }) => sessionId !== ownSessionId);
  const removeSession = async (sessionId: string) => {
    for (const state of ['running', 'clean', 'settling'] as const) await disk.remove({ sessionId, state });
  };
  let count = 0;
  // These sessions count as reported. They are removed first, or their leftover markers would be reported again.
  for (const { sessionId } of names.filter(({ state }) => state === 'settling'))
    await removeSession(sessionId);
  for (const name of names.filter(({ state }) => state !== 'settling')) {
    const marker = await disk.read(name);
    if (marker === null) continue;
    if (marker === 'invalid') {
      await removeSession(name.sessionId);
      continue;
    }
    if (name.state === 'running' && !hasEnded(marker)) continue;
    // Renamed before it is told: a crash in between must not make the next start tell it again.
    if (!(await disk.rename(name, 'settling'))) continue;
    tell(previousSessionOf(marker, name.state === 'clean', appVersion), {
      sessionId: name.sessionId,
      identity: marker.identity,
    });
    count++;
    await removeSession(name.sessionId);
  }
  await disk.removeUnfinished(ownSessionId);
  return count;
}

function previousSessionOf(
  marker: SessionMarker,
  isClean: boolean,
  appVersion: string,
): SignalOf<'previous_session'> {
  const { childDeaths, quitRequestedAtMs, mainFaultSeen, windowCrashSeen } = marker;
  const deaths = Object.entries(childDeaths).flatMap(([kind, count]) =>
    isOneOf(CHILD_KINDS, kind) && count > 0 ? [{ kind, count }] : [],
  );
  const [top] = deaths.toSorted((one, other) => other.count - one.count);
  const endedWhileQuitting = quitRequestedAtMs !== null;
  const cutOff = () => {
    if (endedWhileQuitting) return 'cut_off_quitting';
    if (mainFaultSeen) return 'main_fault';
    return windowCrashSeen ? 'window_crash' : 'cut_off';
  };
  return {
    kind: 'previous_session',
    result: isClean ? 'clean' : cutOff(),
    uptimeBucketMs: bucketOf(UPTIMES_MS, marker.heartbeatAtMs - marker.startedAtMs),
    bootOutcome: marker.bootOutcome,
    mainFaultSeen,
    childDeathBucket: bucketOf(DEATHS, sumOf(deaths.map(({ count }) => count))),
    topChild: top?.kind ?? 'none',
    endedWhileQuitting,
    sameVersion: marker.identity.appVersion === appVersion,
    droppedRows: marker.droppedRows ?? 0,
  };
}

const MINUTE = 60_000;
const UPTIMES_MS = [1, 5, 15, 60, 4 * 60, 12 * 60, 24 * 60, 7 * 24 * 60].map((minutes) => minutes * MINUTE);
const DEATHS = [1, 2, 5, 10, 100];

/** The largest limit that the value reaches, or 0. */
const bucketOf = (limits: readonly number[], value: number) =>
  limits.findLast((limit) => value >= limit) ?? 0;

/** Process ids are reused, so a live one may belong to any program. */
function hasSessionEnded({ pid }: SessionMarker): boolean {
  if (pid === process.pid || !isProcessAlive(pid)) return true;
  const command = attemptSync(() => readFileSync(`/proc/${pid}/cmdline`, 'utf8').split('\0'));
  return command.ok && command.value[1] !== process.argv[1];
}
