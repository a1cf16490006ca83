import type { Direction } from '../layout/types.ts';
import { unknownVariant } from '../unknownVariant.ts';

export type UserInputKind = 'wheel' | 'key' | 'scroll';
export type UserInputRecord = { kind: 'undirected' } | { kind: UserInputKind; direction: -1 | 1 };

export const NO_INPUT: UserInputRecord = { kind: 'undirected' };

export type UserInputState =
  | { kind: 'idle' }
  | { kind: 'recent' | 'pointer-held'; lastInputAtMs: number; direction: Direction; input: UserInputRecord };

export type UserInputEvent =
  | { kind: 'input'; atMs: number; input: UserInputRecord }
  | { kind: 'pointer-down'; atMs: number }
  | { kind: 'pointer-up' }
  | { kind: 'scroll-direction'; direction: Direction }
  | { kind: 'time-observed'; nowMs: number; inputWindowMs: number }
  | { kind: 'reset' };

export interface UserInputObservation {
  state: UserInputState;
  msSinceUserInput: number;
  direction: Direction;
  input: UserInputRecord;
  isPointerHeld: boolean;
}

function directionIn(state: UserInputState): Direction {
  switch (state.kind) {
    case 'idle':
      return 0;
    case 'recent':
    case 'pointer-held':
      return state.direction;
    default:
      return unknownVariant('user input state', state);
  }
}

export function reduceUserInputState(state: UserInputState, event: UserInputEvent): UserInputState {
  const direction = directionIn(state);
  switch (event.kind) {
    case 'input':
      return {
        kind: state.kind === 'pointer-held' ? 'pointer-held' : 'recent',
        lastInputAtMs: event.atMs,
        direction: event.input.kind === 'undirected' ? direction : event.input.direction,
        input: event.input,
      };
    case 'pointer-down':
      return { kind: 'pointer-held', lastInputAtMs: event.atMs, direction, input: NO_INPUT };
    case 'pointer-up':
      return state.kind === 'pointer-held' ? { ...state, kind: 'recent' } : state;
    case 'scroll-direction':
      return state.kind === 'idle' ? state : { ...state, direction: event.direction };
    case 'time-observed':
      return state.kind === 'recent' && event.nowMs - state.lastInputAtMs > event.inputWindowMs
        ? { kind: 'idle' }
        : state;
    case 'reset':
      return { kind: 'idle' };
    default:
      return unknownVariant('user input event', event);
  }
}

export function observeUserInputAt(
  before: UserInputState,
  nowMs: number,
  inputWindowMs: number,
): UserInputObservation {
  const state = reduceUserInputState(before, { kind: 'time-observed', nowMs, inputWindowMs });
  if (state.kind === 'idle')
    return { state, msSinceUserInput: Infinity, direction: 0, input: NO_INPUT, isPointerHeld: false };
  return {
    state,
    msSinceUserInput: Math.max(0, nowMs - state.lastInputAtMs),
    direction: state.direction,
    input: state.input,
    isPointerHeld: state.kind === 'pointer-held',
  };
}

export const isInputInForce = (
  facts: { isUserPointerDown: boolean; msSinceUserScrollInput: number },
  inputWindowMs: number,
): boolean => facts.isUserPointerDown || facts.msSinceUserScrollInput <= inputWindowMs;
