import type { ReactNode } from 'react';
import { isAsleepFailure } from './failureKinds.ts';
import type { ReadSize } from './readEnvironment.ts';
import { type ReadSource, settleRead } from './readSource.ts';
import type { ReadPhase } from './readStates.ts';
import { ReadFailureStatus, ReadLoadingStatus } from './ReadStatusRows.tsx';

export interface ReadSlotProps<T> {
  value(value: T, phase: ReadPhase): ReactNode;
  /** In place of the usual placeholders; null draws nothing. */
  loading?: ReactNode;
  empty?: ReactNode;
  unavailable?: ReactNode;
  asleep?: ReactNode;
}

/** Draws a read in its present state. */
export function ReadSlot<T>(props: ReadSlotProps<T> & { source: ReadSource<T>; size: ReadSize }): ReactNode {
  const { source, size, value, loading, empty, unavailable, asleep } = props;
  const { definition, state } = settleRead(source);
  switch (state.status) {
    case 'ready':
      return value(state.value, 'ready');
    case 'loading':
      if (state.previous !== undefined) return value(state.previous, 'refreshing');
      return loading === undefined ? <ReadLoadingStatus name={definition.name} size={size} /> : loading;
    case 'empty':
      return empty;
    case 'unavailable':
      return unavailable;
    case 'failed':
      if (state.previous !== undefined) return value(state.previous, 'stale');
      if (asleep !== undefined && isAsleepFailure(state.failure, source.isBoxParked)) return asleep;
      return (
        <ReadFailureStatus definition={definition} size={size} failure={state.failure} retry={source.retry} />
      );
  }
}
