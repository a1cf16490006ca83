import type { CloudAgentInfo, RunStatus } from '../../../contracts/coordinator/cloudAgents.ts';
import type { MessageId } from '../../../foundation/messages/defineMessages.ts';
import type { IconName } from '../../platform/ui-kit/icon/namedIcons.ts';
import type { Tone } from '../../platform/ui-kit/styling/tone.ts';
import { text } from './messages.ts';

/** How a run is marked. `accent` is the mark of a run at work. */
export interface RunDisplay {
  state: RunStatus;
  label: MessageId;
  tone: Extract<Tone, 'accent' | 'green' | 'purple' | 'red' | 'secondary'>;
  icon: IconName;
}

const displays: Record<RunStatus, Omit<RunDisplay, 'state'>> = {
  creating: { label: text.starting, tone: 'accent', icon: 'agent' },
  running: { label: text.working, tone: 'accent', icon: 'agent' },
  finished: { label: text.finished, tone: 'green', icon: 'check-circle' },
  error: { label: text.failed, tone: 'red', icon: 'exclamation-circle' },
  expired: { label: text.expired, tone: 'secondary', icon: 'clock' },
  unknown: { label: text.unknown, tone: 'secondary', icon: 'question-circle' },
};

export function runDisplayOf(info: Pick<CloudAgentInfo, 'status' | 'prState'> | null): RunDisplay {
  const state = info?.status ?? 'unknown';
  if (state === 'finished' && info?.prState === 'merged')
    return { state, label: text.merged, tone: 'purple', icon: 'git-merge' };
  return { state, ...displays[state] };
}

export interface Badge {
  label: MessageId;
  tone?: Tone;
}

/** The coloured word at the row's end. None while the run works or has nothing to say. */
export function badgeOf({ status, prState, mergeableState }: CloudAgentInfo): Badge | null {
  if (status === 'creating') return { label: text.starting };
  if (status === 'error') return { label: text.failed, tone: 'red' };
  if (status === 'expired') return { label: text.expired };
  if (status !== 'finished') return null;
  switch (prState) {
    case 'merged':
      return { label: text.merged, tone: 'accent' };
    case 'closed':
      return { label: text.closed, tone: 'red' };
    case 'draft':
      return { label: text.draft };
    case 'open':
      return mergeBadges[mergeableState];
    case 'none':
      return null;
  }
}

const mergeBadges: Record<CloudAgentInfo['mergeableState'], Badge> = {
  mergeable: { label: text.readyToMerge, tone: 'green' },
  conflicting: { label: text.hasConflicts, tone: 'yellow' },
  blocked: { label: text.waitsForChecks },
  behind: { label: text.isBehind },
  unknown: { label: text.open, tone: 'green' },
};

export interface PullRequestLane {
  icon: IconName;
  tone: 'green' | 'purple' | 'red' | 'secondary';
  label: MessageId;
  url?: string;
}

const lanes: Record<CloudAgentInfo['prState'], Omit<PullRequestLane, 'url'>> = {
  none: { icon: 'git-pull-request', tone: 'secondary', label: text.noPullRequest },
  open: { icon: 'git-pull-request', tone: 'green', label: text.open },
  draft: { icon: 'git-pull-request', tone: 'secondary', label: text.draft },
  merged: { icon: 'git-merge', tone: 'purple', label: text.merged },
  closed: { icon: 'git-pull-request', tone: 'red', label: text.closed },
};

/** Null before there is a pull request. */
export function laneOf({ prState, prUrl }: CloudAgentInfo): PullRequestLane | null {
  if (prState === 'none' && prUrl === '') return null;
  return { ...lanes[prState], ...(prUrl && { url: prUrl }) };
}
