import { randomUUID } from 'node:crypto';
import { createListeners } from '../../foundation/ports/listeners.ts';
import { proxyVariablesOf } from '../../foundation/network/proxyVariables.ts';
import type { HostCore } from '../../main-core/hostCore.ts';
import type { ControlExecutors, CoordinatorReport } from '../../contracts/coordinator/control.ts';
import type { Telemetry } from '../telemetry/telemetry.ts';
import type { PresentAccount } from '../accounts/accountTracker.ts';
import { createReportRouting } from './coordinator/coordinatorReports.ts';
import { coordinatorHandoffTelemetry } from './coordinator/handoffTelemetry.ts';
import { launchCoordinator } from './coordinator/launch.ts';
import { pushMachineIdToCoordinator } from './coordinator/machineIdPush.ts';
import type { CoordinatorMainDataLegs } from './coordinator/mainDataLegs.ts';
import { createRendererPortBroker, type RendererPortBroker } from './coordinator/rendererPortBroker.ts';
import { type CoordinatorRuntime, createCoordinatorRuntime } from './coordinator/runtime.ts';
import type { ConnectivityEdges } from './presence/connectivityEdges.ts';
import { coordinatorExitedRecord, coordinatorRelaunchedRecord, sendRecord } from './telemetry/boxRecords.ts';
import { createStreamDownTracker, type StreamDownTracker } from './telemetry/streamDownTracker.ts';

/** The coordinator of the signed-in account, with its connections to host and pages. */
export interface CoordinatorLink {
  runtime: CoordinatorRuntime;
  broker: RendererPortBroker;
  streams: StreamDownTracker;
  /** Tells whether the box's events arrive. With `true`, the box can be asked again. */
  onBoxStream(fn: (isLive: boolean) => void): () => void;
  onCoordinatorReport(fn: (report: CoordinatorReport, account: PresentAccount) => void): () => void;
}

export interface CoordinatorLinkDeps {
  core: HostCore;
  telemetry: Telemetry;
  script: string;
  legs: CoordinatorMainDataLegs;
  connectivity: Pick<ConnectivityEdges, 'noteBackendObservation'>;
  executorsFor(account: PresentAccount): ControlExecutors;
  onLaunched(): void;
  /** The coordinator is gone, or is about to end. */
  onRetired(): void;
  onProblem(problem: string): void;
}

export function createCoordinatorLink(deps: CoordinatorLinkDeps): CoordinatorLink {
  const { core, telemetry, legs, onProblem } = deps;
  const { runtime: desktop, clock, folders, mainWindows, getMachineId } = core;
  const { facts, ports, channels } = desktop;
  const handoff = coordinatorHandoffTelemetry(telemetry);
  const boxStream = createListeners<[boolean]>();
  const reports = createListeners<[CoordinatorReport, PresentAccount]>();
  const streams = createStreamDownTracker({
    clock,
    mintReconnectId: randomUUID,
    windowState() {
      const state = mainWindows.current()?.state;
      return { focused: state?.isFocused ?? false, visible: Boolean(state?.isShown && !state.isMinimized) };
    },
    report: (record) => sendRecord(telemetry, record),
  });
  const routeReport = createReportRouting({
    telemetry,
    streams,
    settings: core.settings,
    noteBackendObservation: deps.connectivity.noteBackendObservation,
    onBoxStream: boxStream.tell,
  });

  const runtime = createCoordinatorRuntime({
    ports,
    launch: (account) =>
      launchCoordinator({
        ports,
        artifactPath: deps.script,
        processConfig: {
          appVersion: facts.appVersion,
          isPackaged: facts.isPackaged,
          dataDir: folders.dataRoot,
          proxies: proxyVariablesOf(core.environment.childProcessEnvironment),
        },
        executors: deps.executorsFor(account),
        onReport(report) {
          routeReport(report);
          if (report.kind === 'daemon-give-up')
            core.reliability.report({ kind: 'child_gone', child: 'daemon' });
          reports.tell(report, account);
        },
        onProblem,
        onExitTimeout: handoff.exitTimeout,
        clock,
      }),
    onLaunched({ mainDataPort }) {
      legs.adoptPort(mainDataPort);
      void pushMachineIdToCoordinator({ legs, getMachineId });
      deps.onLaunched();
    },
    onRetired() {
      legs.revoke();
      streams.noteLaunchRetired();
      boxStream.tell(false);
      deps.onRetired();
    },
    onExited(exit) {
      core.crashReports.captureMessage('the coordinator ended', {
        level: 'fatal',
        tags: { process: 'coordinator', reason: String(exit.code) },
      });
      core.reliability.report({ kind: 'child_gone', child: 'coordinator' });
      sendRecord(telemetry, coordinatorExitedRecord(exit));
    },
    onRelaunched: (relaunch) => sendRecord(telemetry, coordinatorRelaunchedRecord(relaunch)),
    clock,
  });
  desktop.life.onQuitBegan((hold) => hold(runtime.stop()));

  return {
    runtime,
    broker: createRendererPortBroker({ channels, pages: core.pages, telemetry: handoff }),
    streams,
    onBoxStream: boxStream.add,
    onCoordinatorReport: reports.add,
  };
}
