import { readFile, stat } from 'node:fs/promises';
import { basename, extname } from 'node:path';
import type { PreparerRequest } from '../../../contracts/bridges/imagePreparer.ts';
import { AVATAR_IMAGE_REFUSED } from '../../../contracts/host/attachments.ts';
import type { System } from '../../../desktop-runtime/contract/system.ts';
import { EdgeCallFailure } from '../../../foundation/edge/edgeCallFailure.ts';
import { errorClassText } from '../../../foundation/errors/errorText.ts';
import type { MessageId } from '../../../foundation/messages/defineMessages.ts';
import { ownMember } from '../../../foundation/validate/records.ts';
import type { HostCore } from '../../../main-core/hostCore.ts';
import {
  ImageGenerationError,
  ImageModelRestrictedError,
} from '../../bot-services/server-bots/actions/imageGenerator.ts';
import type { ImagePreparer } from './imagePreparer.ts';
import { messages } from './messages.ts';

const MEDIA_TYPES = {
  png: 'image/png',
  jpg: 'image/jpeg',
  jpeg: 'image/jpeg',
  webp: 'image/webp',
  gif: 'image/gif',
  bmp: 'image/bmp',
};

const mimeHintOf = (path: string) =>
  ownMember<string>(MEDIA_TYPES, extname(path).slice(1).toLowerCase()) ?? '';

/**
 * Hardly any usable picture is larger, and this process would die of writing out much more for the page that reads it.
 */
const MOST_BYTES = 200_000_000;

async function readPicture(path: string): Promise<Uint8Array> {
  if ((await stat(path)).size > MOST_BYTES) throw new RangeError('The picture is too large.');
  return readFile(path);
}

export interface AvatarImageDeps {
  pickFile: System['pickFile'];
  createPreparer(): ImagePreparer;
  texts: HostCore['texts'];
  generate(description: string): Promise<{ imageData: string; mimeType: string }>;
  onEdgeFailure(leg: string, errorClass: string): void;
}

/** Pictures for Bots, from a file or from a description, as data URLs. */
export function createAvatarImageSource({
  pickFile,
  createPreparer,
  texts,
  generate,
  onEdgeFailure,
}: AvatarImageDeps) {
  const refusal = (reason: MessageId) =>
    new EdgeCallFailure({ code: AVATAR_IMAGE_REFUSED, detail: texts.forPages.say(reason) });
  const prepareWith = async (preparer: ImagePreparer, request: PreparerRequest) => {
    const reply = await preparer.prepare(request);
    if (reply.kind === 'failed') onEdgeFailure('decode-render', reply.errorClass);
    return reply.kind === 'prepared' ? reply.dataUrl : null;
  };

  return {
    async pickFile() {
      // Its page loads while the dialog is open.
      const preparer = createPreparer();
      try {
        const fileTypes = Object.keys(MEDIA_TYPES);
        const path = await pickFile({ title: texts.say(messages.pickAvatar), fileTypes });
        if (!path) return null;
        const dataUrl = await readPicture(path).then(
          (bytes) => prepareWith(preparer, { kind: 'picked', bytes, mimeHint: mimeHintOf(path) }),
          (error: unknown) => onEdgeFailure('decode-read', errorClassText(error)),
        );
        if (!dataUrl) throw refusal(messages.imageUnusable);
        return { dataUrl, fileName: basename(path) };
      } finally {
        preparer.close();
      }
    },
    async generateImage(description: string): Promise<string> {
      if (description.trim() === '') throw refusal(messages.missingDescription);
      const { imageData, mimeType } = await generate(description.trim()).catch((error: unknown) => {
        const reason = reasonOf(error);
        throw reason ? Object.assign(refusal(reason), { cause: error }) : error;
      });
      const preparer = createPreparer();
      try {
        const bytes = Buffer.from(imageData, 'base64');
        const dataUrl = await prepareWith(preparer, { kind: 'generated', bytes });
        return dataUrl ?? `data:${mimeType};base64,${imageData}`;
      } finally {
        preparer.close();
      }
    },
  };
}

function reasonOf(error: unknown): MessageId | null {
  if (error instanceof ImageModelRestrictedError) return messages.generationRestricted;
  if (!(error instanceof ImageGenerationError)) return null;
  if (error.contentSafetyBlocked) return messages.generationBlocked;
  return error.statusCode === 429 ? messages.generationBusy : messages.generationFailed;
}
