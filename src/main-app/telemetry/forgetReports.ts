import { rm } from 'node:fs/promises';
import { join } from 'node:path';
import { takeDaemonReports } from '../../contracts/daemon/daemonReports.ts';
import { localExecStatePaths } from '../../contracts/daemon/stateFiles.ts';
import type { HostCore } from '../../main-core/hostCore.ts';
import { REPORT_FILES } from '../../main-core/reportFiles.ts';

/** Drops what earlier starts have left to be told, so that it doesn't leave once telemetry is on again. */
export async function forgetReports({ folders }: Pick<HostCore, 'folders'>): Promise<void> {
  takeDaemonReports(localExecStatePaths(folders.dataRoot).reportsPath);
  for (const name of Object.values(REPORT_FILES))
    await rm(join(folders.userData, name), { recursive: true, force: true });
}
