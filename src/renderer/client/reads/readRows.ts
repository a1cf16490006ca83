import { isAsleepFailure, isRefusedFailure } from './failureKinds.ts';
import { type ReadSource, settleRead } from './readSource.ts';
import { createReadView, type ReadView } from './readView.tsx';

/** Stands in a list for the rows of a read that has none to show. */
export interface ReadStatusRecord {
  key: string;
  isLoading: boolean;
  /** Only where trying again may help. */
  retry: (() => void) | null;
  isAsleep: boolean;
  isRefused: boolean;
  view: ReadView<unknown>;
}

const none: readonly never[] = [];

export function readRowsOrStatus<T>({ source }: ReadView<readonly T[]>): readonly (T | ReadStatusRecord)[] {
  const { state } = settleRead(source);
  switch (state.status) {
    case 'ready':
      return state.value;
    case 'loading':
    case 'failed':
      return state.previous ?? [statusRecord(source)];
    default:
      return none;
  }
}

function statusRecord(source: ReadSource<unknown>): ReadStatusRecord {
  const { definition, state } = settleRead(source);
  const failure = state.status === 'failed' ? state.failure : null;
  return {
    key: `read:${definition.name}`,
    isLoading: state.status === 'loading',
    retry: failure?.retry ? source.retry : null,
    isAsleep: failure !== null && isAsleepFailure(failure, source.isBoxParked),
    isRefused: failure !== null && isRefusedFailure(failure),
    view: createReadView(source),
  };
}
