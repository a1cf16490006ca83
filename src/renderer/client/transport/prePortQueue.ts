import type { PageMethod } from '../../../contracts/coordinator/methodTable.ts';
import { type Handle } from '../../../foundation/clock.ts';
import { onAbort } from '../../../foundation/timing/abort.ts';
import { cancellationFailure, transportFailure } from './failures.ts';
import type { SourceLine } from './source.ts';

const MOST_CALLS = 256;

/** Holds calls until there is a port, and then refuses them: whoever still wants them makes them again. */
export interface PrePortQueue {
  line: SourceLine;
  /** From now on every call is refused at once. */
  settle(): void;
}

export function createPrePortQueue(): PrePortQueue {
  let isSettled = false;
  const held = new Set<() => void>();
  const refusal = (method: PageMethod) =>
    transportFailure(method, 'The connection to the coordinator began anew.', 'pre_port_settle');

  return {
    line: {
      call(method, _args, { signal } = {}) {
        if (signal?.aborted) return Promise.reject(cancellationFailure());
        if (isSettled) return Promise.reject(refusal(method));
        if (held.size >= MOST_CALLS)
          return Promise.reject(transportFailure(method, 'pre-port call queue is at its bound'));
        const { promise, reject } = Promise.withResolvers<never>();
        const refuse = () => {
          cancellation.dispose();
          reject(refusal(method));
        };
        held.add(refuse);
        const cancellation = onAbort(signal, () => {
          held.delete(refuse);
          reject(cancellationFailure());
        });
        return promise;
      },
      subscribe: () => nothing,
      subscribeTransportState(fn) {
        fn('down');
        return nothing;
      },
      subscribeTranscriptSource(fn) {
        fn('gateway');
        return nothing;
      },
    },
    settle() {
      isSettled = true;
      const refusals = [...held];
      held.clear();
      for (const refuse of refusals) refuse();
    },
  };
}

const nothing: Handle = { dispose() {} };
