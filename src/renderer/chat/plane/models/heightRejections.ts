import type { HeightRejection } from './rowInvalidations.ts';

export interface RejectionFoldState {
  /** Rises each time a refused height is accepted after all. */
  signature: number;
  lastKnownPx: number;
  lastCommittedPx: number;
  lastFoldedCommitId: number;
  lastDirection: number;
  /** Changes in one direction in a row. */
  runLength: number;
  reversals: number;
}

export type RejectionFold = ReadonlyMap<string, RejectionFoldState>;

const REVERSAL_CAP = 2;
const SETTLE_RUN_LENGTH = 3;
/** A change this large is a card that opens or closes, and no flutter. */
const TOGGLE_JUMP_PX = 64;
const MONOTONIC_RUN_CAP = 48;

/** Decides which refused heights count after all: not those of a row that flutters, or creeps without end. */
export function foldHeightRejections(facts: {
  previous: RejectionFold;
  rejections: readonly HeightRejection[];
  liveRowKeys: { has(rowKey: string): boolean };
  commitId: number;
}): RejectionFold {
  const { previous, liveRowKeys, commitId } = facts;
  const next = new Map(previous);
  let hasChanged = false;
  for (const rejection of facts.rejections) {
    const state = next.get(rejection.rowKey);
    if (!liveRowKeys.has(rejection.rowKey) || state?.lastFoldedCommitId === commitId) continue;
    const folded = state
      ? foldRejection(state, rejection, commitId)
      : firstState(rejection.rejectedPx, commitId);
    hasChanged ||= folded !== state;
    next.set(rejection.rowKey, folded);
  }
  return hasChanged ? new Map([...next].filter(([rowKey]) => liveRowKeys.has(rowKey))) : previous;
}

const firstState = (px: number, commitId: number): RejectionFoldState => ({
  signature: 1,
  lastKnownPx: px,
  lastCommittedPx: Math.round(px),
  lastFoldedCommitId: commitId,
  lastDirection: 0,
  runLength: 1,
  reversals: 0,
});

/** The engine has taken other heights since the last rejection. */
function withCommittedHeight(state: RejectionFoldState, committedPx: number | undefined): RejectionFoldState {
  if (committedPx === undefined || Math.round(committedPx) === state.lastCommittedPx) return state;
  const changePx = committedPx - state.lastKnownPx;
  const lastDirection = Math.sign(changePx) || state.lastDirection;
  const runLength = lastDirection === state.lastDirection ? state.runLength + 1 : 1;
  return {
    ...state,
    lastKnownPx: committedPx,
    lastCommittedPx: Math.round(committedPx),
    lastDirection,
    runLength: Math.abs(changePx) >= TOGGLE_JUMP_PX ? Math.max(runLength, SETTLE_RUN_LENGTH) : runLength,
  };
}

function foldRejection(
  stored: RejectionFoldState,
  { rejectedPx, committedPx }: HeightRejection,
  commitId: number,
): RejectionFoldState {
  const state = withCommittedHeight(stored, committedPx);
  const changePx = rejectedPx - state.lastKnownPx;
  if (changePx === 0)
    return state.runLength > MONOTONIC_RUN_CAP
      ? { ...state, runLength: 0, lastDirection: 0, lastFoldedCommitId: commitId }
      : stored;

  const { runLength, reversals, isAccepted } = judge(state, changePx);
  return {
    signature: state.signature + (isAccepted ? 1 : 0),
    lastKnownPx: rejectedPx,
    lastCommittedPx: isAccepted ? Math.round(rejectedPx) : state.lastCommittedPx,
    lastFoldedCommitId: commitId,
    lastDirection: Math.sign(changePx),
    runLength,
    reversals,
  };
}

function judge({ lastDirection, runLength, reversals }: RejectionFoldState, changePx: number) {
  if (Math.sign(changePx) === -lastDirection) {
    const hadSettled = runLength >= SETTLE_RUN_LENGTH && runLength <= MONOTONIC_RUN_CAP;
    const count = hadSettled || Math.abs(changePx) >= TOGGLE_JUMP_PX ? 0 : reversals + 1;
    return { runLength: 1, reversals: count, isAccepted: count <= REVERSAL_CAP };
  }
  const run = runLength + 1;
  if (reversals <= REVERSAL_CAP) return { runLength: run, reversals, isAccepted: run <= MONOTONIC_RUN_CAP };
  const hasSettled = run >= SETTLE_RUN_LENGTH;
  return { runLength: run, reversals: hasSettled ? 0 : reversals, isAccepted: hasSettled };
}
