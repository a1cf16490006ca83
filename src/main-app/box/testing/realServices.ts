import { type ChildProcess, fork } from 'node:child_process';
import type { Ports } from '../../../desktop-runtime/contract/ports.ts';
import { openServiceLine } from '../../../foundation/ports/serviceLine.ts';
import { createListeners } from '../../../foundation/ports/listeners.ts';
import { SERVICE_SETTING } from '../../../foundation/ports/parentPort.ts';
import { createPortPair } from '../../../foundation/ports/port.ts';
import type { PortFrame } from '../../../foundation/ports/portFrame.ts';

/** Starts services as the desktop does, and lets a test do to them what happens to processes. */
export function createRealPorts() {
  const processes: ChildProcess[] = [];
  const ports: Ports = {
    pair: createPortPair,
    startService(entry, { name, env }) {
      const child = fork(entry, [], {
        env: { ...process.env, ...env, [SERVICE_SETTING]: name },
        execArgv: [],
        serialization: 'advanced',
        stdio: ['ignore', 'ignore', 'ignore', 'ipc'],
      });
      processes.push(child);
      const exits = createListeners<[number]>();
      const line = openServiceLine('host', (frame) => void child.send(frame, () => {}));
      child.on('message', (frame) => line.receive(frame as PortFrame));
      child.on('exit', (code) => {
        line.leave();
        exits.tell(code ?? 137);
      });
      return {
        pid: child.pid ?? null,
        output: null,
        post: line.port.post,
        stop: () => void child.kill(),
        onStarted: () => () => {},
        onFault: () => () => {},
        onExited: exits.add,
      };
    },
  };
  return { ports, processes };
}
