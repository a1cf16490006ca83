import { agentId, flag, text, wholeNumber } from '../../../foundation/validate/namedValidators.ts';
import { rpcOptional } from '../../../foundation/validate/rpcValidator.ts';
import type { AttachmentText } from '../../host/attachments.ts';
import { forPerson } from '../methodDeclaration.ts';

export interface AttachmentChunk {
  bytesBase64: string;
  totalSize: number;
  mime?: string | null;
  /** What the box calls the file. */
  resolvedName?: string;
}

const byteCount = wholeNumber('number of bytes', 0);

/** Files in the user's box. A read answers null when there is no such file. */
export const attachmentMethods = {
  /** For a box that takes no chunks. */
  uploadAttachment: forPerson<{ committedPath: string }>({ servedBy: 'box' }).args({
    agentId,
    filename: text,
    bytesBase64: text,
  }),
  /** The answer to the last chunk has the path. */
  uploadAttachmentChunk: forPerson<{ committedPath?: string }>({ servedBy: 'box' }).args({
    agentId,
    uploadId: text,
    filename: text,
    offset: byteCount,
    totalSize: byteCount,
    bytesBase64: text,
  }),
  readAttachmentImage: forPerson<{ dataUrl: string } | null>({ servedBy: 'box' }).args({
    path: text,
    inRoom: rpcOptional(flag),
  }),
  readAttachmentText: forPerson<AttachmentText | null>({ servedBy: 'box' }).args({
    path: text,
    agentId: rpcOptional(agentId),
  }),
  /** A length of 0 gives the size alone. */
  readAttachmentChunk: forPerson<AttachmentChunk | null>({ servedBy: 'box' }).args({
    path: text,
    offset: byteCount,
    length: byteCount,
    opensRead: rpcOptional(flag),
    agentId: rpcOptional(agentId),
  }),
};
