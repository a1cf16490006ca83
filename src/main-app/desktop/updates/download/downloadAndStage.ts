import { join } from 'node:path';
import type { UpdateTrack } from '../../../../contracts/host/updateStatus.ts';
import { APP_NAME } from '../../../../contracts/boot/app.ts';
import { downloadUpdateFile } from './resumableDownload.ts';
import type { OfferedUpdate } from './updateFeed.ts';
import { removeUpdateFile, type StagingFolder } from './stagingFolderPerRun.ts';
import type { BuildInstaller, UpdateContext } from '../updateContext.ts';
import { UpdateFailureError } from '../updateFailure.ts';

/** A bar that moves in smaller steps looks the same, and each step goes to every page. */
const PROGRESS_STEP = 0.01;

export interface WantedBuild {
  offered: OfferedUpdate;
  track: UpdateTrack;
  signal: AbortSignal;
  /** Keeps one download's file apart from the next one's. */
  number: number;
}

export async function downloadAndStage(
  context: UpdateContext,
  installer: BuildInstaller | null,
  folder: StagingFolder,
  { offered, track, signal, number }: WantedBuild,
): Promise<void> {
  const { fetch, clock, feed } = context.options;
  const { version, url, sha256, releaseName, pubDate } = offered;
  if (installer?.needsDigest && sha256 === undefined)
    throw new UpdateFailureError(
      { kind: 'installer_signature_invalid' },
      `The update server offered ${APP_NAME} ${version} without a sha256; an AppImage is not applied without one.`,
    );
  const fileType = installer?.fileType ?? 'bin';
  const staging = await folder.open();
  const path = join(staging, `tamb-update-${version}-${number}.${fileType}`);

  let shown = 0;
  context.note({ type: 'downloading', version, progress: null });
  const digest = await downloadUpdateFile({
    url,
    sha256,
    destination: path,
    partial: join(staging, `tamb-update.${fileType}.partial`),
    signal,
    clock,
    fetch,
    onProgress(received, total) {
      if (total === null || total === 0 || signal.aborted) return;
      const progress = Math.min(1, received / total);
      const state = context.state();
      const isFirst = state.type === 'downloading' && state.progress === null;
      if (!isFirst && progress - shown < PROGRESS_STEP) return;
      shown = progress;
      context.note({ type: 'downloading', version, progress });
    },
  });
  if (signal.aborted || context.effectiveTrack() !== track) {
    await removeUpdateFile(path, 'download-cleanup');
    if (!signal.aborted) context.note({ type: 'check-ended' });
    return;
  }
  if (!installer) {
    await removeUpdateFile(path, 'installer-cleanup');
    throw feed.answerKind === 'squirrel'
      ? new UpdateFailureError(
          { kind: 'update_apply_unsupported' },
          'Update downloaded and verified, but applying updates requires Squirrel.Mac (macOS only).',
        )
      : new UpdateFailureError(
          { kind: 'installer_backend_unavailable' },
          'Update downloaded, but no installer backend is available to apply it on this platform.',
        );
  }
  await installer.stage({ path, version, track, sha256: digest, releaseName, pubDate }, signal);
}
