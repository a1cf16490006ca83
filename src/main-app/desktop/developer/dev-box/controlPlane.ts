import { randomUUID } from 'node:crypto';
import { mkdir, readFile, rm } from 'node:fs/promises';
import { join } from 'node:path';
import type { BoxMigration, BoxMigrationPhase, RebuildAnswer } from '../../../../contracts/host/boxState.ts';
import { writeFileAtomic } from '../../../../foundation/durable/atomicWrite.ts';
import { reportDesktopEdgeFailure } from '../../../../foundation/errors/edgeFailures.ts';
import { isMissingPathError } from '../../../../foundation/errors/errorCause.ts';
import { portOf } from '../../../../foundation/network/hosts.ts';
import { flag, nonEmptyText } from '../../../../foundation/validate/namedValidators.ts';
import { type Checked, rpcObject } from '../../../../foundation/validate/rpcValidator.ts';
import type { DevBoxControlPlane } from '../../../../main-core/environment/devBox.ts';
import type { BoxConnector } from '../../../box/connection/connector.ts';
import { pullDevBoxImage } from './imagePull.ts';
import { runDevCommand } from './runDevCommand.ts';

export interface DevBoxOperations {
  pull(onProgress: (percentage: number) => void): Promise<void>;
  remove(): Promise<void>;
  wipe(): Promise<void>;
  start(): Promise<void>;
}

export interface DevBoxDeps {
  plane: DevBoxControlPlane | null;
  env: NodeJS.ProcessEnv;
  log(line: string): void;
  emitMigration(event: BoxMigration): void;
  emitPullProgress(percentage: number): void;
  operations?: DevBoxOperations;
}

const unfinished = rpcObject({ operationId: nonEmptyText, preserveData: flag });
type Rebuild = Checked<typeof unfinished>;

/** Lets the app rebuild a box that runs in a container here, by the same buttons as a real one. */
export function armDevBoxControlPlane(connector: BoxConnector, deps: DevBoxDeps): BoxConnector {
  const { plane, log } = deps;
  if (!plane || connector.recreate || connector.forceRecreate) return connector;
  const operations = deps.operations ?? operationsOf(plane, deps.env);
  const marker = join(plane.devBoxRoot, 'rebuild.json');
  let isRunning = false;

  const run = async ({ operationId, preserveData }: Rebuild) => {
    const tell = (phase: BoxMigrationPhase) => deps.emitMigration({ phase, detail: '', operationId });
    try {
      tell('creating');
      // First of all, so that a failed pull costs nobody the old box.
      if (plane.imageIsPullable) await operations.pull(deps.emitPullProgress);
      await operations.remove();
      if (!preserveData) {
        tell('wiping');
        await operations.wipe();
      }
      await operations.start();
      tell('done');
    } catch (error) {
      reportDesktopEdgeFailure('dev-box', 'rebuild', error);
      tell('failed');
    }
    await rm(marker, { force: true });
  };
  const begin = (rebuild: Rebuild) => {
    isRunning = true;
    run(rebuild)
      .catch((error: unknown) => reportDesktopEdgeFailure('dev-box', 'marker-remove', error))
      .finally(() => {
        isRunning = false;
      });
  };
  const rebuild = async (preserveData: boolean): Promise<RebuildAnswer> => {
    if (isRunning) return { status: 'rejected', reason: 'in-progress' };
    isRunning = true;
    const wanted: Rebuild = { operationId: randomUUID(), preserveData };
    try {
      await mkdir(plane.devBoxRoot, { recursive: true });
      await writeFileAtomic(marker, JSON.stringify(wanted));
    } catch (error) {
      isRunning = false;
      throw error;
    }
    begin(wanted);
    // The backend, where rebuilds are followed, knows nothing of this one.
    return { status: 'started-untrackable' };
  };
  const resume = async () => {
    const text = await readFile(marker, 'utf8').catch((error: unknown) => {
      if (isMissingPathError(error)) return null;
      throw error;
    });
    if (text === null || isRunning) return;
    const left = unfinished.check(JSON.parse(text), []);
    if (left.ok) begin(left.value);
  };

  log(`dev box recreate/reset control plane armed (container ${plane.containerName}, image ${plane.image}).`);
  resume().catch((error: unknown) => reportDesktopEdgeFailure('dev-box', 'marker-read', error));
  return {
    ...connector,
    recreate: ({ preserveData }) => rebuild(preserveData),
    forceRecreate: () => rebuild(false),
  };
}

function operationsOf(plane: DevBoxControlPlane, env: NodeJS.ProcessEnv): DevBoxOperations {
  const data = join(plane.devBoxRoot, 'data');
  const port = portOf(new URL(plane.gatewayUrl));
  const docker = async (...args: string[]) => {
    const result = await runDevCommand('docker', args, {
      env: { ...env, DOCKER_HOST: `unix://${plane.dockerSocketPath}` },
    });
    if (!result.isOk) throw new Error(`docker ${args[0]} failed: ${result.output}`);
  };
  return {
    pull: (onProgress) => pullDevBoxImage(plane, onProgress),
    // It is no failure if there is no container of this name.
    remove: () => docker('rm', '--force', plane.containerName),
    wipe: () => rm(data, { recursive: true, force: true }),
    start: () =>
      docker(
        'run',
        '--detach',
        `--name=${plane.containerName}`,
        `--publish=127.0.0.1:${port}:${port}`,
        `--volume=${data}:/data`,
        plane.image,
      ),
  };
}
