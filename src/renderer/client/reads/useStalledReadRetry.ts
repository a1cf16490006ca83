import { useEffect, useMemo, useState } from 'react';
import type { ClientFailure } from '../../../foundation/resources/clientFailure.ts';
import type { ReadState } from '../../../foundation/resources/readState.ts';
import { createDelayPolicy } from '../../../foundation/timing/delay.ts';
import { deriveRead, settleRead } from './readSource.ts';
import { createReadView, type ReadView } from './readView.tsx';

const patience = createDelayPolicy({ name: 'stalled-read-retry', delayMs: 12_000 });

const stalled: ClientFailure = {
  code: 'client/read-stalled',
  boundary: 'client',
  retry: { owner: 'client', command: 'read' },
};

const isCold = (state: ReadState<unknown>) => state.status === 'loading' && state.previous === undefined;

/** Offers another try where a first read takes too long. An answer that still comes is shown. */
export function useStalledReadRetry<T>(read: ReadView<T>): ReadView<T> {
  const isWaiting = isCold(settleRead(read.source).state);
  const [attempt, setAttempt] = useState(0);
  const [isOverdue, setOverdue] = useState(false);
  useEffect(() => {
    if (!isWaiting) return undefined;
    const timer = patience.arm(() => setOverdue(true));
    return () => {
      timer.dispose();
      setOverdue(false);
    };
  }, [isWaiting, attempt]);
  const isStalled = isWaiting && isOverdue;
  return useMemo(() => {
    if (!isStalled) return read;
    return createReadView({
      ...deriveRead(
        read.source,
        (state): ReadState<T> => (isCold(state) ? { status: 'failed', failure: stalled } : state),
      ),
      retry() {
        setAttempt((before) => before + 1);
        read.source.retry();
      },
    });
  }, [read, isStalled]);
}
