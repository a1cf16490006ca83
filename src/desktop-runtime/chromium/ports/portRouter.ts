import { createPortPair, takeEnds, type Port } from '../../../foundation/ports/port.ts';
import type { PortFrame } from '../../../foundation/ports/portFrame.ts';
import { createPortLine } from '../../../foundation/ports/portLine.ts';

/** Another process, as the router sees it. */
export interface JoinedProcess {
  /** Takes a frame that came from the process. */
  receive(frame: PortFrame): void;
  /** Gives a port to the process, under the returned number. Values that waited in it are sent before this returns. */
  handOver(port: Port): number;
  /** The process is gone: the other ends of its ports hear of it. */
  leave(): void;
}

/** Knows where each end of each port lies, and carries values there in order. */
export interface PortRouter {
  pair(): [Port, Port];
  join(send: (frame: PortFrame) => void): JoinedProcess;
}

export function createPortRouter(): PortRouter {
  let lastNumber = 0;
  return {
    pair: createPortPair,
    join(send) {
      const line = createPortLine({ send, nextNumber: () => ++lastNumber });
      return {
        receive: line.receive,
        handOver: (port) => takeEnds([port]).map(line.handOver)[0]!,
        leave: line.leave,
      };
    },
  };
}
