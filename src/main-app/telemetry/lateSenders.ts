import { createBufferedReporter } from '../../foundation/log/bufferedReporter.ts';
import type { Senders } from './telemetry.ts';

/** Takes all that is reported from the first moment on, and passes it to the senders once they are there. */
export interface LateSenders extends Senders {
  attach(senders: Senders): void;
}

export function createLateSenders(now: () => number): LateSenders {
  const calls = createBufferedReporter<[call: (to: Senders) => void]>({
    capacity: 1000,
    overflow: 'drop-oldest',
    onReplayFailure: () => {},
  });
  return {
    attach: (senders) => calls.install((call) => call(senders)),
    record(event, level, fields, atMs = now()) {
      calls.report((to) => to.record(event, level, fields, atMs));
    },
    recordSignIn(level, fields, atMs = now()) {
      calls.report((to) => to.recordSignIn(level, fields, atMs));
    },
    recordSession(level, fields, session, atMs = now()) {
      calls.report((to) => to.recordSession(level, fields, session, atMs));
    },
    track(event, properties, atMs = now()) {
      calls.report((to) => to.track(event, properties, atMs));
    },
  };
}
