import { mkdir } from 'node:fs/promises';
import { join } from 'node:path';
import { APP_ID } from '../../contracts/boot/app.ts';
import { reportDesktopEdgeFailure } from '../../foundation/errors/edgeFailures.ts';
import { untilAborted } from '../../foundation/timing/abort.ts';
import { createSkevReliability } from '../../main-core/reliability/skevReliability.ts';
import type { SkevIdentity } from '../../main-core/reliability/rows.ts';
import { REPORT_FILES } from '../../main-core/reportFiles.ts';
import { getOrCreateMachineId } from '../../main-core/secrets/machineId.ts';
import { readAppReleaseMetadata } from '../../main-core/updates/releaseMetadata.ts';
import { watchForHangs } from './hangWatch.ts';
import { startProcessUsage } from './process-usage/startProcessUsage.ts';
import type { ReliabilityDeps } from './reliabilityArea.ts';
import { mayReportWithoutAccount, sendIfAllowed } from './reportConsent.ts';
import { createTelemetryUploadClient } from './uploadSink.ts';

export async function startReliability(deps: ReliabilityDeps): Promise<{ finish(): Promise<void> }> {
  const { core } = deps;
  const { clock, folders, gpu, runtime } = core;
  const folder = join(folders.userData, REPORT_FILES.reliability);
  const { maxRowAgeMs, submitRows } = createTelemetryUploadClient(deps.access);
  const reliability = createSkevReliability({
    folder,
    identity: await readIdentity(core.runtime.facts, folder),
    startedAtMs: Math.round(performance.timeOrigin),
    readGpuCompositing: gpu.readGpuCompositing,
    sink: {
      maxRowAgeMs,
      submitRows: (rows, signal) =>
        sendIfAllowed(
          // A locked keyring can keep this open for long.
          untilAborted('skev-submit-rows', signal, () => mayReportWithoutAccount(deps)),
          () => submitRows(rows, signal),
        ),
    },
    onFailure: (operation, error) =>
      reportDesktopEdgeFailure('reliability', operation.replaceAll(' ', '-'), error),
    clock,
  });
  core.reliability.attach(reliability.take);
  const { report } = core.reliability;
  const usage = startProcessUsage({ ...deps, report });
  const stop = new AbortController();
  watchForHangs({ ...core, report }, stop.signal);
  runtime.life.onQuitSettled(reliability.end);
  return {
    async finish() {
      usage.stop();
      stop.abort();
      await reliability.finish();
    },
  };
}

export async function readIdentity(
  facts: ReliabilityDeps['core']['runtime']['facts'],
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
    // A random one of its own: the machine's id goes along with every call of the user.
    installId: await getOrCreateMachineId(join(folder, 'install-id.json')),
  };
}
