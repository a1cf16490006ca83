import type {
  CloudAgentInfo,
  CloudAgentUpdate,
  RunStatus,
} from '../../../contracts/coordinator/cloudAgents.ts';

/**
 * What the host's news has said of a run. News can be ahead of what the next read answers, so a status that was
 * told is held until a read confirms it.
 */
export interface PushState {
  newestPushMs: number;
  hold: { status: RunStatus; laggingReads: number } | null;
  /** There was news while nobody looked, or there may have been. */
  rereadOnAttach: boolean;
}

export const noPushes: PushState = { newestPushMs: 0, hold: null, rereadOnAttach: false };

/** This many reads may contradict the news. After that, the reads are believed. */
const MOST_LAGGING_READS = 4;

const FINAL: readonly RunStatus[] = ['finished', 'error', 'expired'];
export const hasEnded = ({ status }: { status: RunStatus }): boolean => FINAL.includes(status);

type ShownRun = Pick<CloudAgentInfo, 'status' | 'updatedAtMs'>;

/** `isNews`: the run has to be read again. */
export function foldPush(
  state: PushState,
  { status, updatedAtMs }: CloudAgentUpdate,
  shown: ShownRun | undefined,
): { state: PushState; isNews: boolean } {
  if (updatedAtMs <= state.newestPushMs) return { state, isNews: false };
  const newer = { ...state, newestPushMs: updatedAtMs };
  if (!state.hold && updatedAtMs <= (shown?.updatedAtMs ?? 0)) return { state: newer, isNews: false };
  if (status === 'unknown') return { state: { ...newer, hold: null }, isNews: true };
  const isKnown = status === (state.hold ?? shown)?.status;
  // A run that goes on running may have changed in other ways; one that has ended must not come back to life.
  if (isKnown && !hasEnded({ status })) return { state: newer, isNews: true };
  return { state: { ...newer, hold: { status, laggingReads: 0 } }, isNews: true };
}

const isBehind = ({ hold, newestPushMs }: PushState, { status, updatedAtMs = 0 }: ShownRun): boolean =>
  hold !== null && status !== hold.status && updatedAtMs < newestPushMs;

/** A read as it is to be shown. */
export const withHeldStatus = (state: PushState, info: CloudAgentInfo): CloudAgentInfo =>
  state.hold && state.hold.laggingReads < MOST_LAGGING_READS && isBehind(state, info)
    ? { ...info, status: state.hold.status }
    : info;

/** Called after each read, with the info as it was answered. */
export function settleHold(state: PushState, info: CloudAgentInfo | null): PushState {
  if (!state.hold || !info) return state;
  const laggingReads = state.hold.laggingReads + 1;
  return isBehind(state, info) && laggingReads <= MOST_LAGGING_READS
    ? { ...state, hold: { ...state.hold, laggingReads } }
    : { ...state, hold: null };
}
