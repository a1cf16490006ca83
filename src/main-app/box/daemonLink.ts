import { boundedTelemetryToken, brandLiteralEnum } from '../../foundation/log/telemetryValues.ts';
import { STATE_FOLDER_SETTING, USER_DATA_SETTING } from '../../contracts/daemon/handoff.ts';
import { localExecStatePaths } from '../../contracts/daemon/stateFiles.ts';
import { crashEnvironmentOf, releaseOf } from '../../main-core/crash-reports/release.ts';
import type { HostCore } from '../../main-core/hostCore.ts';
import { readOrCreateLocalFilesKey } from './daemon/localFilesKey.ts';
import { DESKTOP_LOCAL_EXEC_LIFECYCLE_EVENT } from '../../contracts/host/telemetry/events/desktop.ts';
import type { Telemetry } from '../telemetry/telemetry.ts';
import { createLocalExecDaemons, type LocalExecDaemons } from './daemon/localExecDaemons.ts';
import { createDaemonStarter } from './daemon/startDaemon.ts';

/** The daemons of this app, which share the data root with it. */
export function createDaemonLink({
  core,
  telemetry,
  script,
}: {
  core: HostCore;
  telemetry: Pick<Telemetry, 'record'>;
  script: string;
}): LocalExecDaemons {
  const { runtime, clock, environment, folders, secrets, getMachineId } = core;
  const reportLoss = (reason: string) =>
    core.crashReports.captureMessage('the daemon was ended', {
      level: 'fatal',
      tags: { process: 'daemon', reason },
    });
  return createLocalExecDaemons({
    paths: localExecStatePaths(folders.dataRoot),
    start: createDaemonStarter({
      program: runtime.facts.program,
      entry: script,
      environment: {
        ...environment.childProcessEnvironment,
        [STATE_FOLDER_SETTING]: folders.dataRoot,
        [USER_DATA_SETTING]: folders.userData,
        ...(!environment.telemetryDisabled && {
          TAMB_SENTRY_ENVIRONMENT: crashEnvironmentOf(environment.variant),
          TAMB_SENTRY_RELEASE: releaseOf(runtime.facts.appVersion),
        }),
      },
      onExit({ code, signal }) {
        if (signal !== null && signal !== 'SIGTERM') reportLoss(signal);
        telemetry.record(DESKTOP_LOCAL_EXEC_LIFECYCLE_EVENT, code === 0 ? 'info' : 'warn', {
          phase: brandLiteralEnum('exited'),
          outcome: boundedTelemetryToken(signal ?? String(code)),
        });
      },
      clock,
    }),
    getFilesKey: () => readOrCreateLocalFilesKey(secrets),
    getMachineId,
    onFoundDead: () => reportLoss('found-dead'),
    clock,
  });
}
