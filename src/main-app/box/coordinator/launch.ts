import type { Ports } from '../../../desktop-runtime/contract/ports.ts';
import type { Port } from '../../../foundation/ports/port.ts';
import type { Clock } from '../../../foundation/clock.ts';
import { createDelayPolicy } from '../../../foundation/timing/delay.ts';
import { type CoordinatorBootstrap, RENDERER_PORT_MARKER } from '../../../contracts/coordinator/bootstrap.ts';
import type { ControlExecutors, CoordinatorReport } from '../../../contracts/coordinator/control.ts';
import { openControlSession } from './controlSession.ts';

/** One running coordinator. */
export interface CoordinatorHost {
  /** For the host's own calls. */
  mainDataPort: Port;
  controlSettled: Promise<void>;
  processExited: Promise<{ code: number }>;
  /** Gives the coordinator the port of one more page. */
  attachRendererPort(port: Port): void;
  dispose(): void;
}

export interface CoordinatorLaunch {
  ports: Ports;
  artifactPath: string;
  processConfig: CoordinatorBootstrap['processConfig'];
  executors: ControlExecutors;
  onReport(report: CoordinatorReport): void;
  onProblem(problem: string): void;
  /** Called when the coordinator didn't end its sessions in time, and is ended anyway. */
  onExitTimeout(timeoutMs: number): void;
  clock: Clock;
}

const SETTLE_TIMEOUT_MS = 5_000;

export function launchCoordinator(launch: CoordinatorLaunch): CoordinatorHost {
  const { ports, onProblem, clock } = launch;
  const service = ports.startService(launch.artifactPath, { name: 'coordinator', output: 'inherit' });
  const [control, theirControl] = ports.pair();
  const [data, theirData] = ports.pair();
  const [mainData, theirMainData] = ports.pair();
  const session = openControlSession(control, launch);
  service.post({ bootstrap: { processConfig: launch.processConfig } }, [
    theirControl,
    theirData,
    theirMainData,
  ]);

  const exited = Promise.withResolvers<{ code: number }>();
  let state: 'running' | 'disposed' | 'exited' = 'running';
  service.onFault((error) => onProblem(`coordinator: ${error.message}`));
  service.onExited((code) => {
    state = 'exited';
    exited.resolve({ code });
    session.handlePortClosed();
    for (const port of [control, data, mainData]) port.close();
  });

  return {
    mainDataPort: mainData,
    controlSettled: session.settled.then(() => {}),
    processExited: exited.promise,
    attachRendererPort(port) {
      if (state === 'running') service.post(RENDERER_PORT_MARKER, [port]);
      else port.close();
    },
    dispose() {
      if (state !== 'running') return;
      state = 'disposed';
      session.dispose();
      const deadline = createDelayPolicy({ name: 'coordinator-exit', delayMs: SETTLE_TIMEOUT_MS, clock }).arm(
        () => {
          launch.onExitTimeout(SETTLE_TIMEOUT_MS);
          session.handlePortClosed();
        },
      );
      void session.settled.then(() => {
        deadline.dispose();
        if (state !== 'exited') service.stop();
      });
    },
  };
}
