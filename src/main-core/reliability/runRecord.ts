import { mkdir } from 'node:fs/promises';
import { join } from 'node:path';
import { APP_ID } from '../../contracts/boot/app.ts';
import type { DesktopRuntime } from '../../desktop-runtime/contract/desktopRuntime.ts';
import type { Facts } from '../../desktop-runtime/contract/facts.ts';
import type { Clock } from '../../foundation/clock.ts';
import { reportDesktopEdgeFailure } from '../../foundation/errors/edgeFailures.ts';
import type { GpuFacts } from '../gpuFacts.ts';
import { REPORT_FILES } from '../reportFiles.ts';
import { getOrCreateMachineId } from '../secrets/machineId.ts';
import { readAppReleaseMetadata } from '../environment/releaseMetadata.ts';
import type { ReliabilityReports } from './reliabilityReports.ts';
import type { SkevIdentity } from './rows.ts';
import { createSkevReliability, type SkevReliability } from './skevReliability.ts';

/** Begins the record before anything can go wrong that the next start should tell of. */
export async function beginRunRecord({
  runtime: { facts, life },
  userData,
  gpu,
  reliability,
  clock,
}: {
  runtime: Pick<DesktopRuntime, 'facts' | 'life'>;
  userData: string;
  gpu: Pick<GpuFacts, 'readGpuCompositing'>;
  reliability: Pick<ReliabilityReports, 'attach'>;
  clock: Clock;
}): Promise<Pick<SkevReliability, 'sendTo' | 'end'>> {
  const folder = join(userData, REPORT_FILES.reliability);
  const record = createSkevReliability({
    folder,
    identity: await readIdentity(facts, folder),
    startedAtMs: Math.round(performance.timeOrigin),
    readGpuCompositing: gpu.readGpuCompositing,
    onFailure: (operation, error) =>
      reportDesktopEdgeFailure('reliability', operation.replaceAll(' ', '-'), error),
    clock,
  });
  reliability.attach(record.take);
  life.onQuitBegan((hold) => hold(record.finish()));
  life.onQuitSettled(record.end);
  return record;
}

export async function readIdentity(
  facts: Pick<Facts, 'appVersion' | 'resourcesFolder' | 'platform' | 'arch'>,
  folder: string,
): Promise<SkevIdentity> {
  const { version, buildDefaultTrack, builtAt } = readAppReleaseMetadata(facts);
  await mkdir(folder, { recursive: true, mode: 0o700 });
  return {
    app: APP_ID,
    appVersion: version,
    ...(builtAt !== undefined && { appBuiltAt: Date.parse(builtAt) }),
    track: buildDefaultTrack ?? 'stable',
    platform: facts.platform,
    arch: facts.arch,
    // A random id of its own, since the machine's id goes along with every call of the user.
    installId: await getOrCreateMachineId(join(folder, 'install-id.json')),
  };
}
