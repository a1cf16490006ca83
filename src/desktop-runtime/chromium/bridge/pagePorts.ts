import { toMessagePort } from '../../../foundation/ports/messagePort.ts';
import { openPort } from '../../../foundation/ports/port.ts';
import { createEndPair } from '../../../foundation/ports/portEnd.ts';
import type { PortFrame } from '../../../foundation/ports/portFrame.ts';
import { createPortLine } from '../../../foundation/ports/portLine.ts';

export interface PagePorts {
  /** Makes real ports for the ends that the host has handed over. */
  open(ends: readonly number[]): MessagePort[];
  receive(frame: PortFrame): void;
  closeAll(): void;
}

export function createPagePorts(send: (frame: PortFrame) => void): PagePorts {
  let lastNumber = 0;
  const openLine = () => createPortLine({ send, nextNumber: () => --lastNumber });
  let line = openLine();
  return {
    open: (ends) =>
      ends.map((number) => {
        const [ours, theirs] = createEndPair();
        line.tie(number, theirs);
        return toMessagePort(openPort(ours));
      }),
    receive: (frame) => line.receive(frame),
    closeAll() {
      const left = line;
      line = openLine();
      left.leave();
    },
  };
}
