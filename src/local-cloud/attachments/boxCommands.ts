import { mediaTypeOf } from '../../foundation/model/files/fileKinds.ts';
import {
  isTextPreviewableName,
  TEXT_PREVIEW_BYTES,
  textPreviewOf,
} from '../../foundation/model/files/textPreview.ts';
import { checkedCommands, type GatewayCommands } from '../gateway/command.ts';
import { Refused } from '../world/refused.ts';

/** Files that lie in the user's box. */
export function boxFileCommands(): GatewayCommands {
  const arriving = new Map<string, { chunks: Buffer[]; received: number }>();
  return checkedCommands({
    uploadAttachment({ agentId, filename: name, bytesBase64 }, { account }) {
      const bytes = Buffer.from(bytesBase64, 'base64');
      return { committedPath: account.files.put({ agentId, name, bytes, place: 'box' }) };
    },
    uploadAttachmentChunk(
      { agentId, uploadId, filename: name, offset, totalSize, bytesBase64 },
      { account },
    ) {
      const upload = arriving.get(uploadId) ?? { chunks: [], received: 0 };
      if (offset !== upload.received) throw new Refused('invalid', 'Chunks come in order.');
      const chunk = Buffer.from(bytesBase64, 'base64');
      upload.chunks.push(chunk);
      upload.received += chunk.length;
      arriving.set(uploadId, upload);
      if (upload.received < totalSize) return {};
      arriving.delete(uploadId);
      const bytes = Buffer.concat(upload.chunks);
      return { committedPath: account.files.put({ agentId, name, bytes, place: 'box' }) };
    },
    readAttachmentChunk({ path, offset, length }, { account }) {
      const file = account.files.find(path, 'box');
      if (!file) return null;
      const bytesBase64 = file.read(offset, length).toString('base64');
      return { bytesBase64, totalSize: file.sizeBytes, mime: mediaTypeOf(path), resolvedName: file.name };
    },
    readAttachmentText({ path }, { account }) {
      const file = account.files.find(path, 'box');
      if (!file) return null;
      return isTextPreviewableName(path)
        ? textPreviewOf(file.read(0, TEXT_PREVIEW_BYTES), file.sizeBytes)
        : { kind: 'binary', bytes: file.sizeBytes };
    },
    readAttachmentImage({ path }, { account }) {
      const [file, type] = [account.files.find(path, 'box'), mediaTypeOf(path)];
      if (!file || !type?.startsWith('image/')) return null;
      return { dataUrl: `data:${type};base64,${file.read(0, file.sizeBytes).toString('base64')}` };
    },
  });
}
