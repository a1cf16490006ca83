import { openPort, type Port } from './port.ts';
import { createEndPair } from './portEnd.ts';
import type { PortFrame } from './portFrame.ts';
import { createPortLine } from './portLine.ts';

/** One side of the line between the host and a service, with the port that both have from the beginning. */
export interface ServiceLine {
  port: Port;
  receive(frame: PortFrame): void;
  /** The other side is gone. */
  leave(): void;
}

const FIRST_END = 0;

export function openServiceLine(side: 'host' | 'service', send: (frame: PortFrame) => void): ServiceLine {
  const step = side === 'host' ? 1 : -1;
  let lastNumber = FIRST_END;
  const line = createPortLine({ send, nextNumber: () => (lastNumber += step) });
  const [ours, theirs] = createEndPair();
  line.tie(FIRST_END, theirs);
  return { port: openPort(ours), receive: line.receive, leave: line.leave };
}
