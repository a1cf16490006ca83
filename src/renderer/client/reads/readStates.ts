import type { ClientFailure } from '../../../foundation/resources/clientFailure.ts';
import { type ReadState, shownValue } from '../../../foundation/resources/readState.ts';

/** Nothing is known yet, not even from before, so no default may stand in its place. */
export const isAwaited = (state: ReadState<unknown>): boolean =>
  state.status === 'loading' && state.previous === undefined;

/** `refreshing`: it is read again. `stale`: reading it again failed. */
export type ReadPhase = 'ready' | 'refreshing' | 'stale';

const loadingWith = <T>(previous: T | undefined): ReadState<T> =>
  previous === undefined ? { status: 'loading' } : { status: 'loading', previous };

const failedWith = <T>(failure: ClientFailure, previous: T | undefined): ReadState<T> =>
  previous === undefined ? { status: 'failed', failure } : { status: 'failed', failure, previous };

export function mapReadState<T, R>(state: ReadState<T>, map: (value: T) => R): ReadState<R> {
  switch (state.status) {
    case 'ready':
      return { status: 'ready', value: map(state.value) };
    case 'loading':
      return state.previous === undefined ? { status: 'loading' } : loadingWith(map(state.previous));
    case 'failed':
      return failedWith(state.failure, state.previous === undefined ? undefined : map(state.previous));
    default:
      return state;
  }
}

/** Lowest first: what two reads show together is told by the one that is further from being ready. */
const statusOrder = ['ready', 'empty', 'loading', 'failed', 'unavailable'] as const;

/** On equal rank the first one. */
export const winnerOf = (first: ReadState<unknown>, second: ReadState<unknown>): 'first' | 'second' =>
  statusOrder.indexOf(second.status) > statusOrder.indexOf(first.status) ? 'second' : 'first';

export function combineReadStates<A, B, R>(
  first: ReadState<A>,
  second: ReadState<B>,
  winner: 'first' | 'second',
  combine: (a: A, b: B) => R,
): ReadState<R> {
  const [a, b] = [shownValue(first), shownValue(second)];
  const value = a === undefined || b === undefined ? undefined : combine(a, b);
  const state = winner === 'first' ? first : second;
  switch (state.status) {
    case 'ready':
      return value === undefined ? { status: 'empty' } : { status: 'ready', value };
    case 'loading':
      return loadingWith(value);
    case 'failed':
      return failedWith(state.failure, value);
    default:
      return state;
  }
}

/** Offline, a first failure says nothing new: the read waits. */
export const coldFailureAsLoading = <T>(state: ReadState<T>): ReadState<T> =>
  state.status === 'failed' && state.previous === undefined ? { status: 'loading' } : state;

const outOfDate: ClientFailure = { code: 'client/out-of-date', boundary: 'client', retry: null };

/** For a value that is known to be out of date, whatever its store says. */
export const asStale = <T>(state: ReadState<T>): ReadState<T> => {
  const value = shownValue(state);
  return value === undefined ? state : { status: 'failed', failure: outOfDate, previous: value };
};

/** Something to show when the first read fails. */
export const withFallback = <T>(state: ReadState<T>, fallback: T | undefined): ReadState<T> =>
  state.status === 'failed' && state.previous === undefined ? failedWith(state.failure, fallback) : state;
