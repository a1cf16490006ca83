import type { ReadState } from '../../../foundation/resources/readState.ts';

/** Adds what the page knows by itself to a list that is read from elsewhere. */
export function appendToRead<T>(read: ReadState<readonly T[]>, items: readonly T[]): ReadState<readonly T[]> {
  if (read.status === 'failed' && read.previous?.length === 0) return { status: 'ready', value: items };
  if (items.length === 0) return read;
  if (read.status === 'loading' || read.status === 'failed')
    return { ...read, previous: [...(read.previous ?? []), ...items] };
  return { status: 'ready', value: read.status === 'ready' ? [...read.value, ...items] : items };
}
