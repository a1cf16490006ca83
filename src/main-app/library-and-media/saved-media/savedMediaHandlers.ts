import { reportDesktopEdgeFailureClass } from '../../../foundation/errors/edgeFailures.ts';
import type { RunCount } from '../../../foundation/tasks/runCount.ts';
import type { HostCore } from '../../../main-core/hostCore.ts';
import type { BackendAccess } from '../../accounts/backend/backendAccess.ts';
import { createImageGenerator } from '../../bot-services/server-bots/actions/imageGenerator.ts';
import type { MainEdgeHandlers } from '../../hostArea.ts';
import type { LibraryAndMediaArea } from '../area.ts';
import { readWithinAccount } from '../readWithinAccount.ts';
import { createAvatarImageSource } from './avatarImages.ts';
import { createCallMediaSaver } from './callMediaSaver.ts';
import { createImagePreparer, type LivePreparers } from './imagePreparer.ts';
import { messages } from './messages.ts';
import { saveBoxAttachment, type SaveAttachmentDeps } from './saveAttachment.ts';

const AVATAR_MODEL = { modelId: 'default', aspectRatio: '1:1' };

interface SavedMediaDeps extends Pick<SaveAttachmentDeps, 'reads' | 'localStagedPath'> {
  core: Pick<HostCore, 'runtime' | 'texts'>;
  access: BackendAccess;
  media: Pick<LibraryAndMediaArea, 'readBackendHeaders' | 'gate'>;
  saves: Pick<RunCount, 'run'>;
  livePreparers: LivePreparers;
  onEdgeFailure(leg: string, errorClass: string): void;
}

/** What goes through one of the system's file dialogs, and pictures for Bots. */
export function savedMediaHandlers({
  core,
  access,
  media,
  saves,
  livePreparers,
  onEdgeFailure,
  ...files
}: SavedMediaDeps) {
  const { runtime, texts } = core;
  const { system, windows } = runtime;
  const overWindowInUse = () => {
    const over = windows.all().find(({ state }) => state.isFocused);
    return over && { over };
  };
  const pickTarget = (suggestedName: string) =>
    system.pickTarget({ ...overWindowInUse(), title: texts.say(messages.saveFile), suggestedName });

  const calls = createCallMediaSaver({
    pickTarget,
    backendUrl: access.backend.backendUrl,
    readBackendHeaders: media.readBackendHeaders,
    fetch: access.fetch,
  });
  const avatars = createAvatarImageSource({
    pickFile: (options) => system.pickFile({ ...overWindowInUse(), ...options }),
    createPreparer: () => createImagePreparer(runtime, livePreparers),
    texts,
    generate: createImageGenerator({ access }, AVATAR_MODEL),
    onEdgeFailure: (leg, errorClass) => reportDesktopEdgeFailureClass('images', leg, errorClass),
  });
  /**
   * Another account may sign in while the dialog is open or the file on its way. Nothing is read from that account's
   * box.
   */
  const readsOfNow = (): SavedMediaDeps['reads'] => {
    const slot = media.gate.slot();
    return {
      readAttachmentChunk: (chunk) =>
        readWithinAccount(media.gate, slot, () => files.reads.readAttachmentChunk(chunk)),
    };
  };
  return {
    downloadAttachment: (request) =>
      saves.run(() =>
        saveBoxAttachment(request, { ...files, reads: readsOfNow(), pickTarget, onEdgeFailure }),
      ),
    saveCallRecording: (request) => saves.run(() => calls.saveRecording(request)),
    saveCallTranscript: calls.saveTranscript,
    pickAvatarFile: avatars.pickFile,
    generateAgentAvatarImage: ({ description }) => avatars.generateImage(description),
  } satisfies Partial<MainEdgeHandlers>;
}
