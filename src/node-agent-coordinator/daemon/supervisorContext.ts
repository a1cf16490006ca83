import { existsSync, rmSync } from 'node:fs';
import type { SealedFile } from '../../contracts/daemon/sealedFiles.ts';
import type { LocalExecStatePaths } from '../../contracts/daemon/stateFiles.ts';
import type { Clock } from '../../foundation/clock.ts';
import { writeFileAtomicSync } from '../../foundation/durable/atomicWrite.ts';
import type { IsStale } from '../../foundation/tasks/staleGuard.ts';
import { createDeadlinePolicy } from '../../foundation/timing/deadline.ts';
import type { HostControl } from '../hostControl.ts';

export type SupervisorControl = Pick<
  HostControl,
  | 'resolveGatewayConnection'
  | 'mintLocalExecDaemonCredential'
  | 'sealLocalExecFile'
  | 'spawnLocalExecDaemon'
  | 'terminateProcess'
  | 'report'
>;

/** What the pieces of the supervisor share. */
export function createSupervisorContext(deps: {
  control: SupervisorControl;
  paths: LocalExecStatePaths;
  appVersion: string;
  clock: Clock;
  log(line: string): void;
}) {
  const { control, paths, clock } = deps;
  const deadline = createDeadlinePolicy({ name: 'local-exec-control', timeoutMs: 15_000, clock });
  const isRetired = () => existsSync(paths.accountRetireMarkerPath);
  let lastSealed: SealedFile | undefined;

  return {
    ...deps,
    deadline,
    isRetired,
    /** Id of the key with which the files were last sealed. */
    filesKeyId: () => lastSealed?.keyId,
    /** Whether it was written. The last check and the write share one turn, so no other write comes between. */
    async writeSealed(path: string, record: object, isStale: IsStale): Promise<boolean> {
      const sealed = await deadline.run(() => control.sealLocalExecFile({ text: JSON.stringify(record) }));
      if (isStale() || isRetired()) return false;
      writeFileAtomicSync(path, sealed.contents, { mode: 0o600 });
      lastSealed = sealed;
      if (!isRetired()) return true;
      // The host is another process, and may have cleared the folder during the write.
      rmSync(path, { force: true });
      return false;
    },
  };
}
export type SupervisorContext = ReturnType<typeof createSupervisorContext>;
