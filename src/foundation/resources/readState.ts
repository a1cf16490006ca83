import type { ClientFailure } from './clientFailure.ts';

/** What a screen knows of a value that is read from elsewhere. */
export type ReadState<T> =
  | { status: 'ready'; value: T }
  | { status: 'loading'; previous?: T }
  | { status: 'empty' }
  | { status: 'unavailable'; reason: string }
  | { status: 'failed'; failure: ClientFailure; previous?: T };

/** What there is to show: the value, or the one that was there before a new read or its failure. */
export function shownValue<T>(state: ReadState<T>): T | undefined {
  switch (state.status) {
    case 'ready':
      return state.value;
    case 'loading':
    case 'failed':
      return state.previous;
    default:
      return undefined;
  }
}
