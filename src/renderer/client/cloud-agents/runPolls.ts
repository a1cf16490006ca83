import type { CloudAgentInfo } from '../../../contracts/coordinator/cloudAgents.ts';
import type { Clock } from '../../../foundation/clock.ts';
import { type ReadState, shownValue } from '../../../foundation/resources/readState.ts';
import type { ActivitySource } from '../../../foundation/timing/activity.ts';
import { MINUTE_MS } from '../../../foundation/timing/durations.ts';
import { createPollingPolicy, type PollingPolicy } from '../../../foundation/timing/polling.ts';
import { hasEnded } from './runPushes.ts';

/** `live`: it follows the run by itself. `recovery`: it only finds what no news tells of. */
export type PollKind = 'live' | 'recovery';

export interface FollowedRun {
  watchers: { info: number; name: number; conversation: number };
  read: ReadState<CloudAgentInfo>;
  /** A read has answered since the account last changed. */
  isConfirmed: boolean;
  isHeld: boolean;
  /** The host's news arrives. */
  areUpdatesLive: boolean;
}

/** Checks and merges of a pull request happen elsewhere, and nobody tells of them. */
const changesUnannounced = ({ prState }: CloudAgentInfo) => prState === 'open' || prState === 'draft';

const hasFailedPart = ({ prStateSource, artifacts, project }: CloudAgentInfo) =>
  [prStateSource, artifacts, project?.workers].some((part) => part?.kind === 'failed');

/** How a run has to be polled. Null: not at all. */
export function pollKindOf({
  watchers,
  read,
  isConfirmed,
  isHeld,
  areUpdatesLive,
}: FollowedRun): PollKind | null {
  const info = shownValue(read);
  if (watchers.info + watchers.conversation === 0 && (watchers.name === 0 || info?.name)) return null;
  if (areUpdatesLive && isConfirmed && info && !changesUnannounced(info)) {
    // A run that is being set up may have nothing to tell yet.
    if (isHeld || info.status === 'unknown') return 'live';
    // The news is that of one team, and the run may belong to another, or to nobody but the user.
    const mayChangeUnheard = !hasEnded(info);
    return mayChangeUnheard || read.status === 'failed' || hasFailedPart(info) ? 'recovery' : null;
  }
  if (read.status === 'empty') return null;
  const waitsForNews = areUpdatesLive && watchers.conversation === 0;
  const isUnread = read.status === 'failed' && (!info || !isConfirmed);
  return !isHeld && (waitsForNews || isUnread) ? 'recovery' : 'live';
}

/** No run is read while its window can't be seen; one that is due by then is read when it can. */
export const createRunPolls = (clock: Clock, activity: ActivitySource): Record<PollKind, PollingPolicy> => {
  const shared = { leading: false, hiddenIntervalMs: null, activity, clock };
  return {
    live: createPollingPolicy({
      name: 'cloud-agent-live',
      intervalMs: 5000,
      unfocusedIntervalMs: 15_000,
      ...shared,
    }),
    recovery: createPollingPolicy({ name: 'cloud-agent-recovery', intervalMs: MINUTE_MS, ...shared }),
  };
};
