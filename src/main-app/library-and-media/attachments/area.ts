import { join } from 'node:path';
import { ATTACHMENT_COMMIT_EVENT } from '../../../contracts/host/telemetry/events/hostEdges.ts';
import {
  reportDesktopEdgeFailure,
  reportDesktopEdgeFailureClass,
} from '../../../foundation/errors/edgeFailures.ts';
import { createRunCount } from '../../../foundation/tasks/runCount.ts';
import type { HostCore } from '../../../main-core/hostCore.ts';
import { createThumbnailDecoder } from '../renditions/attachmentImages.ts';
import { AttachmentsMethods } from '../../../proto/duzaziru/v1/attachments_pb.js';
import { ChatTurnsMethods } from '../../../proto/duzaziru/v1/chat_turns_pb.js';
import { serviceOf } from '../../../proto/serviceOf.ts';
import type { BackendAccess } from '../../accounts/backend/backendAccess.ts';
import { botClient } from '../../bot-services/clients/botClient.ts';
import type { CoordinatorMainDataLegs } from '../../box/coordinator/mainDataLegs.ts';
import type { HostArea } from '../../hostArea.ts';
import type { Telemetry } from '../../telemetry/telemetry.ts';
import type { LibraryAndMediaArea } from '../area.ts';
import { createJpegRenditionRenderer } from '../renditions/jpegRenderer.ts';
import { createStagedImagePrecaption } from '../renditions/precaption.ts';
import { createImageRenditionRenderer } from '../renditions/renditionRenderer.ts';
import { createImageConverter } from '../renditions/showImage.ts';
import type { LivePreparers } from '../saved-media/imagePreparer.ts';
import { savedMediaHandlers } from '../saved-media/savedMediaHandlers.ts';
import { createHtmlPreviews } from './reads/htmlPreviews.ts';
import { createMediaReadTimer } from './reads/mediaReadTimer.ts';
import { attachmentMediaRoads } from './reads/mediaRoads.ts';
import { readHandlers } from './reads/readHandlers.ts';
import { createAttachmentReadLegs } from './reads/readLegs.ts';
import { createAttachmentStoreReader } from './reads/storeReader.ts';
import { createStagingFolder, type StagingFolder } from './staging/stagingFolder.ts';
import { stagingHandlers } from './staging/stagingHandlers.ts';
import { createAttachmentCommitter } from './uploads/committer.ts';
import { commitTelemetryOf } from './uploads/commitTelemetry.ts';
import { createPreuploads } from './uploads/preuploads.ts';
import { createStoreAttachmentUploader } from './uploads/storeUploader.ts';

export interface AttachmentsArea extends HostArea {
  /** For windows that take files, but aren't trusted with all calls. */
  staging: StagingFolder;
}

export interface AttachmentsAreaDeps {
  core: Pick<HostCore, 'runtime' | 'clock' | 'folders' | 'texts' | 'emitToPages'>;
  access: BackendAccess;
  box: Pick<CoordinatorMainDataLegs, 'legs' | 'backgroundLegs'>;
  media: Pick<LibraryAndMediaArea, 'gate' | 'addRoads' | 'readBackendHeaders'>;
  telemetry: Pick<Telemetry, 'record'>;
}

const AttachmentsService = serviceOf('duzaziru.v1.OrvoBotService', AttachmentsMethods);
const TurnsService = serviceOf('duzaziru.v1.OrvoBotService', ChatTurnsMethods);

const reportFailure = (leg: string, error: unknown) => reportDesktopEdgeFailure('attachments', leg, error);
const onEdgeFailure = (leg: string, errorClass: string) =>
  reportDesktopEdgeFailureClass('attachments', leg, errorClass);

/** Files on their way to a Bot, and from a conversation to the screen or the disk. */
export function createAttachmentsArea({
  core,
  access,
  box,
  media,
  telemetry,
}: AttachmentsAreaDeps): AttachmentsArea {
  const { clock, runtime } = core;
  const { pictures } = runtime;
  const { gate } = media;
  const backend = botClient(AttachmentsService, { access });
  const turns = botClient(TurnsService, { access });
  const store = {
    fetch: access.fetch,
    allowInsecureUrls: access.backend.backendUrl.startsWith('http:'),
    clock,
  };

  const renderer = createImageRenditionRenderer({ pictures, jpeg: createJpegRenditionRenderer(), clock });
  const images = createImageConverter(renderer.render, createThumbnailDecoder(pictures.thumbnails));
  const staging = createStagingFolder({
    root: join(core.folders.userData, 'staged-attachments'),
    images,
    reportFailure,
  });
  const { localStagedPath } = staging;
  const reader = createAttachmentStoreReader({
    ...store,
    resolveReads: (request) => backend.service().resolveOrvoBotAttachmentReads(request, backend.callOptions),
    images,
    reportFailure,
  });
  const readsWith = (readsIfAwake: typeof box.legs) =>
    createAttachmentReadLegs({ legs: box.legs, artifacts: reader, readsIfAwake, images });

  const precaption = createStagedImagePrecaption({
    clock,
    localStagedPath,
    start: (request, signal) => turns.service().startOrvoBotImagePrecaption(request, { signal }),
    onFailure: (errorClass) => onEdgeFailure('precaption', errorClass),
  });
  const uploader = createStoreAttachmentUploader({
    ...store,
    client: backend.service,
    onFailure: (stage, errorClass) => onEdgeFailure(`store-upload-${stage}`, errorClass),
  });
  const preuploads = createPreuploads({ uploader, clock, reportFailure });
  const committer = createAttachmentCommitter({
    uploader,
    preuploads,
    precaption,
    box: box.legs,
    clock,
    localStagedPath,
    onCommit(event) {
      if (event.outcome.kind === 'store') reader.noteStored(event.outcome.alias);
      const { level, fields } = commitTelemetryOf(event);
      telemetry.record(ATTACHMENT_COMMIT_EVENT, level, fields);
    },
    onCommitProgress: (progress) => core.emitToPages('attachment-commit-progress', progress),
    onEdgeFailure,
    reportFailure,
  });

  const saves = createRunCount();
  const livePreparers: LivePreparers = new Set();

  const stopUploads = () => {
    committer.reset();
    precaption.cancelAll();
  };
  gate.onReturn(reader.resume);
  // Showing a file wakes no sleeping box; saving one does.
  const shownReads = readsWith(box.backgroundLegs);
  const htmlPreviews = createHtmlPreviews({ reads: shownReads, localStagedPath, gate });
  runtime.schemes.serve('tamb-html-preview', htmlPreviews.serve);
  media.addRoads(attachmentMediaRoads({ reader, box, stagingRoot: staging.root }));
  staging.sweep(clock.now()).catch((error: unknown) => reportFailure('staging-cleanup', error));

  return {
    name: 'attachments',
    staging,
    isTransferring: () => committer.isBusy() || saves.isRunning(),
    handlers: [
      stagingHandlers({ staging, committer, preuploads, precaption, gate }),
      readHandlers({
        reads: shownReads,
        staging,
        gate,
        startTimer: () => createMediaReadTimer(clock, telemetry),
        reportFailure,
        loadable: runtime.schemes.loadable,
      }),
      htmlPreviews.handlers,
      savedMediaHandlers({
        core,
        access,
        media,
        saves,
        livePreparers,
        reads: readsWith(box.legs),
        localStagedPath,
        onEdgeFailure,
      }),
    ],
    noteAccountDeparted() {
      stopUploads();
      reader.suspend();
    },
    noteTeamChanged: null,
    dispose() {
      stopUploads();
      for (const preparer of livePreparers) preparer.close();
    },
  };
}
