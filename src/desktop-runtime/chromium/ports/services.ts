import { type ChildProcess, fork } from 'node:child_process';
import { constants } from 'node:os';
import { PassThrough, type Readable } from 'node:stream';
import { openServiceLine } from '../../../foundation/ports/serviceLine.ts';
import { createListeners } from '../../../foundation/ports/listeners.ts';
import { SERVICE_SETTING } from '../../../foundation/ports/parentPort.ts';
import type { PortFrame } from '../../../foundation/ports/portFrame.ts';
import { SMALL_YOUNG_HEAP } from '../../../foundation/system/smallYoungHeap.ts';
import type { Ports, Service } from '../../contract/ports.ts';
import { serviceEnvironment } from '../childEnvironment.ts';

/** What a shell answers for a program that it can't start. */
const NOT_STARTED_CODE = 127;

export interface Services {
  start: Ports['startService'];
  /** For the end of the host; no service outlives it anyway. */
  stopAll(): void;
}

export function createServices(): Services {
  const running = new Set<Service>();
  return {
    start(entry, options) {
      const service = startService(entry, options);
      running.add(service);
      service.onExited(() => running.delete(service));
      return service;
    },
    stopAll() {
      for (const service of running) service.stop();
    },
  };
}

const startService: Ports['startService'] = (entry, { name, env, output }) => {
  const child = fork(entry, [], {
    env: { ...serviceEnvironment(process.env), ...env, [SERVICE_SETTING]: name },
    // Not the host's own switches, which may hold a debugger's port. Nor may a signal open one.
    execArgv: ['--disable-sigusr1', SMALL_YOUNG_HEAP.atStart],
    serialization: 'advanced',
    stdio: output === 'pipe' ? ['ignore', 'pipe', 'pipe', 'ipc'] : ['ignore', 'inherit', 'inherit', 'ipc'],
  });
  const started = createListeners();
  const faults = createListeners<[Error]>();
  const exits = createListeners<[number]>();
  let hasExited = false;

  // A service that is ending takes nothing more; its exit tells of it.
  const line = openServiceLine('host', (frame) => void child.send(frame, () => {}));

  const exit = (code: number) => {
    if (hasExited) return;
    hasExited = true;
    line.leave();
    exits.tell(code);
  };
  child.on('spawn', started.tell);
  child.on('message', (frame) => line.receive(frame as PortFrame));
  child.on('error', (error) => {
    faults.tell(new Error(`service "${name}" failed`, { cause: error }));
    if (child.pid === undefined) exit(NOT_STARTED_CODE);
  });
  child.on('exit', (code, signal) => exit(code ?? 128 + constants.signals[signal ?? 'SIGKILL']));

  return {
    get pid() {
      return child.pid ?? null;
    },
    output: output === 'pipe' ? joinOutputs(child) : null,
    post: line.port.post,
    stop: () => void child.kill(),
    onStarted: started.add,
    onFault: faults.add,
    onExited: exits.add,
  };
};

function joinOutputs({ stdout, stderr }: ChildProcess): Readable {
  const joined = new PassThrough();
  const sources = [stdout, stderr].filter((source) => source !== null);
  let openCount = sources.length;
  for (const source of sources) {
    source.pipe(joined, { end: false });
    source.once('close', () => --openCount === 0 && joined.end());
  }
  return joined;
}
