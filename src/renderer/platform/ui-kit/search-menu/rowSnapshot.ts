import { useState } from 'react';

/** When any of this changes, a virtual list has to measure anew. */
export interface RowSnapshot {
  count: number;
  keySequence: readonly (string | number)[];
  estimateSequence: readonly number[];
  /** Changes when, and only when, one of the three values does. */
  token: object;
}

export function nextSnapshot(
  last: RowSnapshot | null,
  keys: readonly (string | number)[],
  estimates: readonly number[],
): RowSnapshot {
  const keySequence = last && isSame(last.keySequence, keys) ? last.keySequence : keys;
  const estimateSequence =
    last && isSame(last.estimateSequence, estimates) ? last.estimateSequence : estimates;
  const isUnchanged = keySequence === last?.keySequence && estimateSequence === last.estimateSequence;
  return isUnchanged ? last : { count: keys.length, keySequence, estimateSequence, token: {} };
}

const isSame = (one: readonly unknown[], other: readonly unknown[]) =>
  one.length === other.length && one.every((entry, index) => Object.is(entry, other[index]));

/** Lets a list that is only drawn again keep its measurements. */
export function useRowSnapshot(
  keys: readonly (string | number)[],
  estimates: readonly number[],
): RowSnapshot {
  const [last, setLast] = useState<RowSnapshot | null>(null);
  const snapshot = nextSnapshot(last, keys, estimates);
  if (snapshot !== last) setLast(snapshot);
  return snapshot;
}
