import type { Port } from '../../../foundation/ports/port.ts';
import type { Value } from '../../../foundation/ports/value.ts';
import {
  createPortSession,
  type PortSession,
  type PortSessionDeps,
} from '../../../foundation/edge/portSession.ts';
import { reportDesktopEdgeFailure } from '../../../foundation/errors/edgeFailures.ts';
import { parseCoordinatorFrame } from '../../../contracts/coordinator/portFrames.ts';
import type { SourceFailure } from '../../../contracts/coordinator/sourceFailure.ts';
import { toSourceFailure } from '../connection/boxRefusal.ts';

export interface HostSessionDeps
  extends Pick<PortSessionDeps<SourceFailure>, 'opens' | 'dispatchRequest' | 'onEvent'> {
  /** Names the session in the report when the coordinator breaks the protocol. */
  name: string;
  onProblem(problem: string): void;
}

/** The host's side of a port to the coordinator. */
export function openHostSession(port: Port, deps: HostSessionDeps): PortSession<SourceFailure> {
  const reported = (leg: string, run: () => void) => {
    try {
      run();
    } catch (error) {
      reportDesktopEdgeFailure('coordinator-port', leg, error);
      // Rejects, since the caller has to learn that no answer will come.
      throw error;
    }
  };
  const session = createPortSession({
    ...deps,
    port: {
      post: (frame) => reported('leg-post', () => port.post(frame as Value)),
      close: () => reported('close', () => port.close()),
    },
    parseFrame: parseCoordinatorFrame,
    failureOf: toSourceFailure,
  });
  void session.settled.then(({ outcome, detail }) => {
    if (outcome === 'protocol-breach') deps.onProblem(`${deps.name} session breach: ${detail}`);
  });
  port.onValue(session.handleMessage);
  port.onClosed(session.handlePortClosed);
  port.start();
  return session;
}
