import { useEffect, useState, useSyncExternalStore } from 'react';
import { planeKeyOf } from '../planeKey.ts';
import { createFirstLayoutScope, type FirstLayoutReport, type FirstLayoutScope } from './firstLayoutScope.ts';
import { useHoldTimer } from './holdTimer.ts';

export type PlaneHoldState =
  | { kind: 'closed'; mainChat: string | null; lastHoldId: number }
  | { kind: 'holding'; planeKey: string; mainChat: string; holdId: number }
  | { kind: 'covering' | 'following'; planeKey: string; lastHoldId: number };

export interface PlaneHoldInputs {
  planeKey: string | null;
  plane: FirstLayoutReport | null;
  expiredHoldId: number | null;
  mainChat: string | null;
}

export const initialPlaneHold: PlaneHoldState = { kind: 'closed', mainChat: null, lastHoldId: 0 };

/** Answers the very same state when nothing changes. */
export function reducePlaneHold(state: PlaneHoldState, inputs: PlaneHoldInputs): PlaneHoldState {
  const { planeKey, plane, expiredHoldId, mainChat } = inputs;
  const lastHoldId = state.kind === 'holding' ? state.holdId : state.lastHoldId;
  if (planeKey === null)
    return state.kind === 'closed' && state.mainChat === mainChat
      ? state
      : { kind: 'closed', mainChat, lastHoldId };

  const moveTo = (kind: 'covering' | 'following'): PlaneHoldState =>
    state.kind === kind && state.planeKey === planeKey ? state : { kind, planeKey, lastHoldId };
  if (plane) return moveTo('following');
  switch (state.kind) {
    case 'closed':
      return mainChat !== null && mainChat === state.mainChat
        ? { kind: 'holding', planeKey, mainChat, holdId: lastHoldId + 1 }
        : moveTo('covering');
    case 'holding':
      if (expiredHoldId === state.holdId || mainChat !== state.mainChat) return moveTo('covering');
      return state.planeKey === planeKey ? state : { ...state, planeKey };
    case 'covering':
      return moveTo('covering');
    case 'following':
      return state.planeKey === planeKey ? state : moveTo('covering');
  }
}

export interface PlaneHold {
  /** For the plane's property of that name. */
  firstLayoutScope: FirstLayoutScope;
  planeKey: string | null;
  plane: FirstLayoutReport | null;
  /** `main-chat` and `cover`: mount the plane with `isCovered`, behind the main chat or behind nothing. */
  view: 'none' | 'main-chat' | 'cover' | 'plane';
}

const views = { closed: 'none', holding: 'main-chat', covering: 'cover', following: 'plane' } as const;

/** Keeps a plane out of sight until its first layout is done. */
export function usePlaneHold(
  parameters: { agentId: string; sessionId: string } | null,
  mainChat: string | null,
): PlaneHold {
  const [firstLayoutScope] = useState(createFirstLayoutScope);
  const planeKey = parameters && planeKeyOf({ ...parameters, surface: 'chat' });
  const plane = useSyncExternalStore(firstLayoutScope.subscribe, () =>
    planeKey === null ? null : (firstLayoutScope.reports.get(planeKey) ?? null),
  );
  const { expiredHoldId, arm } = useHoldTimer();
  const [stored, store] = useState(initialPlaneHold);
  const state = reducePlaneHold(stored, { planeKey, plane, expiredHoldId, mainChat });
  if (state !== stored) store(state);

  const holdId = state.kind === 'holding' ? state.holdId : null;
  useEffect(() => (holdId === null ? undefined : arm(holdId)), [arm, holdId]);
  return { firstLayoutScope, planeKey, plane, view: views[state.kind] };
}
