import { useCallback, useEffect, useState } from 'react';
import { useHoldTimer } from './holdTimer.ts';

/** `transcript` stands for rows, `placeholder` for an empty or failed conversation. */
export type StageSource = 'transcript' | 'placeholder';

export interface StageInputs {
  frameKey: string | null;
  surface: StageSource | 'awaiting';
  /** Name of the column. Only `chat` is held. */
  column: string;
}

export type StageHoldState =
  | { kind: 'showing'; frameKey: string | null; shown: StageSource | null; lastHoldId: number }
  | { kind: 'holding'; frameKey: string; targetKey: string | null; source: StageSource; holdId: number };

export const initialStageHold: StageHoldState = {
  kind: 'showing',
  frameKey: null,
  shown: null,
  lastHoldId: 0,
};

/** Answers the very same state when nothing changes. */
export function reduceStageHold(
  state: StageHoldState,
  { frameKey, surface, column, expiredHoldId }: StageInputs & { expiredHoldId: number | null },
): StageHoldState {
  const isSwitchPending = frameKey !== state.frameKey && surface === 'awaiting' && column === 'chat';
  const shown = column === 'chat' && surface !== 'awaiting' ? surface : null;
  if (state.kind === 'holding') {
    if (!isSwitchPending || expiredHoldId === state.holdId)
      return { kind: 'showing', frameKey, shown, lastHoldId: state.holdId };
    return state.targetKey === frameKey ? state : { ...state, targetKey: frameKey };
  }
  if (isSwitchPending && state.frameKey !== null && state.shown !== null) {
    const holdId = state.lastHoldId + 1;
    return { kind: 'holding', frameKey: state.frameKey, targetKey: frameKey, source: state.shown, holdId };
  }
  return state.frameKey === frameKey && state.shown === shown ? state : { ...state, frameKey, shown };
}

/** Keeps the last conversation on the stage while the next one is awaited. */
export function useStageHold(inputs: StageInputs): { held: StageSource | null; release: () => void } {
  const { expiredHoldId, arm, expire } = useHoldTimer();
  const [stored, store] = useState(initialStageHold);
  const state = reduceStageHold(stored, { ...inputs, expiredHoldId });
  if (state !== stored) store(state);

  const holdId = state.kind === 'holding' ? state.holdId : null;
  useEffect(() => (holdId === null ? undefined : arm(holdId)), [arm, holdId]);
  const release = useCallback(() => {
    if (holdId !== null) expire(holdId);
  }, [expire, holdId]);
  return { held: state.kind === 'holding' ? state.source : null, release };
}
