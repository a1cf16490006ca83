import { fork } from 'node:child_process';
import { once } from 'node:events';
import { openServiceLine } from '../../foundation/ports/serviceLine.ts';
import { SERVICE_SETTING } from '../../foundation/ports/parentPort.ts';
import { createPortPair } from '../../foundation/ports/port.ts';
import type { PortFrame } from '../../foundation/ports/portFrame.ts';
import { RENDERER_PORT_MARKER } from '../../contracts/coordinator/bootstrap.ts';
import { coordinatorScript } from '../../foundation/ports/testing/coordinatorScript.ts';
import type { TestHost } from './testHost.ts';
import { answerControl, joinPort, openTestPage } from './testPorts.ts';

export const processConfig = { appVersion: '1.0.0', isPackaged: false, dataDir: '/nowhere', proxies: {} };

/** Starts the coordinator as the host does: as a process of its own that gets its ports in the first message. */
export function startCoordinator(
  host: TestHost,
  { execArgv = [] as string[], bootstrap = { processConfig }, env = {} } = {},
) {
  const child = fork(coordinatorScript, [], {
    env: { ...process.env, TAMB_NO_DAEMON: '1', ...env, [SERVICE_SETTING]: 'coordinator' },
    serialization: 'advanced',
    execArgv,
    stdio: ['ignore', 'inherit', 'pipe', 'ipc'],
  });
  const line = openServiceLine('host', (frame) => void child.send(frame, () => {}));
  child.on('message', (frame) => line.receive(frame as PortFrame));
  child.on('exit', line.leave);
  const exit = once(child, 'exit').then(([code]) => code as number | null);

  const [control, data, mainData] = [createPortPair(), createPortPair(), createPortPair()];
  const controlSession = answerControl(control[0], host);
  line.port.post({ bootstrap }, [control[1], data[1], mainData[1]]);
  const mainSession = joinPort(mainData[0], { opens: true });
  void mainSession.call('setSenderMachineId', { machineId: 'machine-1' });
  return {
    child,
    exit,
    control: controlSession,
    mainData: mainSession,
    page: openTestPage(data[0]),
    /** Opens one more page's port. */
    attach() {
      const [near, far] = createPortPair();
      line.port.post(RENDERER_PORT_MARKER, [far]);
      return openTestPage(near);
    },
  };
}
