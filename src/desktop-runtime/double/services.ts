import { type ServiceLine, openServiceLine } from '../../foundation/ports/serviceLine.ts';
import { createListeners } from '../../foundation/ports/listeners.ts';
import { createPortPair } from '../../foundation/ports/port.ts';
import type { ParentPort } from '../../foundation/ports/parentPort.ts';
import type { Ports } from '../contract/ports.ts';
import type { Seen } from './seen.ts';
import type { Later } from './turns.ts';

/** A service whose part the test plays. */
export interface ServiceDouble {
  entry: string;
  options: Parameters<Ports['startService']>[1];
  /** The service's own end. What it was given closes when it exits. */
  parentPort: ParentPort;
  isRunning: boolean;
  fail(error: Error): void;
  exit(code: number): void;
}

/** Ended by a signal. */
export const STOPPED_CODE = 143;

export function createPorts(seen: Seen, later: Later): Ports {
  return {
    pair: createPortPair,
    startService(entry, options) {
      const started = createListeners();
      const faults = createListeners<[Error]>();
      const exits = createListeners<[number]>();
      const host: ServiceLine = openServiceLine('host', (frame) => child.receive(frame));
      const child: ServiceLine = openServiceLine('service', (frame) => host.receive(frame));
      const service: ServiceDouble = {
        entry,
        options,
        parentPort: child.port,
        isRunning: true,
        fail: (error) => later(() => faults.tell(error)),
        exit(code) {
          if (!service.isRunning) return;
          service.isRunning = false;
          later(() => {
            host.leave();
            child.leave();
            exits.tell(code);
          });
        },
      };
      seen.services.push(service);
      const pid = 4000 + seen.services.length;
      later(started.tell);
      return {
        pid,
        output: null,
        post: host.port.post,
        stop: () => service.exit(STOPPED_CODE),
        onStarted: started.add,
        onFault: faults.add,
        onExited: exits.add,
      };
    },
  };
}
