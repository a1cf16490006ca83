import { readFile } from 'node:fs/promises';
import { basename } from 'node:path';
import { AVATAR_IMAGE_REFUSED } from '../../../contracts/host/attachments.ts';
import type { Pictures } from '../../../desktop-runtime/contract/pictures.ts';
import type { System } from '../../../desktop-runtime/contract/system.ts';
import { EdgeCallFailure } from '../../../foundation/edge/edgeCallFailure.ts';
import { errorClassText } from '../../../foundation/errors/errorText.ts';
import type { MessageId } from '../../../foundation/messages/defineMessages.ts';
import type { HostCore } from '../../../main-core/hostCore.ts';
import {
  ImageGenerationError,
  ImageModelRestrictedError,
} from '../../bot-services/server-bots/actions/imageGenerator.ts';
import { prepareImage } from './imagePreparer.ts';
import { messages } from './messages.ts';

const FILE_TYPES = ['png', 'jpg', 'jpeg', 'webp', 'gif', 'bmp'];

export interface AvatarImageDeps {
  pickFile: System['pickFile'];
  pictures: Pick<Pictures, 'decode'>;
  texts: HostCore['texts'];
  generate(description: string): Promise<{ imageData: string; mimeType: string }>;
  onEdgeFailure(leg: string, errorClass: string): void;
}

/** Pictures for Bots, from a file or from a description, as data URLs. */
export function createAvatarImageSource({
  pickFile,
  pictures,
  texts,
  generate,
  onEdgeFailure,
}: AvatarImageDeps) {
  const refusal = (reason: MessageId) =>
    new EdgeCallFailure({ code: AVATAR_IMAGE_REFUSED, detail: texts.forPages.say(reason) });
  const prepare = async (bytes: Uint8Array) => {
    const reply = await prepareImage(pictures, bytes);
    if (reply.kind === 'failed') onEdgeFailure('decode-render', reply.errorClass);
    return reply.kind === 'prepared' ? reply.dataUrl : null;
  };

  return {
    async pickFile() {
      const path = await pickFile({ title: texts.say(messages.pickAvatar), fileTypes: FILE_TYPES });
      if (!path) return null;
      const dataUrl = await readFile(path).then(prepare, (error: unknown) =>
        onEdgeFailure('decode-read', errorClassText(error)),
      );
      if (!dataUrl) throw refusal(messages.imageUnusable);
      return { dataUrl, fileName: basename(path) };
    },
    async generateImage(description: string): Promise<string> {
      if (description.trim() === '') throw refusal(messages.missingDescription);
      const { imageData, mimeType } = await generate(description.trim()).catch((error: unknown) => {
        const reason = reasonOf(error);
        throw reason ? Object.assign(refusal(reason), { cause: error }) : error;
      });
      return (await prepare(Buffer.from(imageData, 'base64'))) ?? `data:${mimeType};base64,${imageData}`;
    },
  };
}

function reasonOf(error: unknown): MessageId | null {
  if (error instanceof ImageModelRestrictedError) return messages.generationRestricted;
  if (!(error instanceof ImageGenerationError)) return null;
  if (error.contentSafetyBlocked) return messages.generationBlocked;
  return error.statusCode === 429 ? messages.generationBusy : messages.generationFailed;
}
