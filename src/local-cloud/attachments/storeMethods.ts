import { randomUUID } from 'node:crypto';
import type { HandlerContext } from '@connectrpc/connect';
import { STORE_ATTACHMENT_LIMITS } from '../../foundation/model/files/attachmentLimits.ts';
import {
  AttachmentsMethods,
  OrvoBotAttachmentUploadMode as Mode,
  OrvoBotAttachmentReadOutcome as ReadOutcome,
  OrvoBotAttachmentUploadRefusal as Refusal,
} from '../../proto/duzaziru/v1/attachments_pb.js';
import { backendMethods, callerOf } from '../backend/methods.ts';
import type { CloudParts } from '../parts.ts';
import type { CloudAccount } from '../world/accounts.ts';
import { partCountOf, partSizeOf, type Upload } from './objectStore.ts';

const PART_BYTES = 4 * 1024 * 1024;
const SMALL_PART_BYTES = 64 * 1024;
const SESSION_MS = 60 * 60_000;

/** Everybody who may use a Bot can read all of its store, also what others in a group chat have sent. */
const holderOf = (caller: CloudAccount, agentId: string, path: string) =>
  [caller, ...(caller.bots.find(agentId) ? caller.allAccounts() : [])].find(({ files }) =>
    files.find(path, 'store'),
  );

/**
 * A file's name decides what becomes of it: `box-…` is for the box, `full-…` finds no room, `parts-…` comes in small
 * parts.
 */
export function storeMethods({ objectStore, clock }: CloudParts) {
  const { uploads, signPart, signRead } = objectStore;
  const uploadOf = (token: string, context: HandlerContext) => {
    const upload = uploads.get(token);
    return upload?.account === callerOf(context) && clock.now() < upload.expiresAtMs ? upload : undefined;
  };
  const targetOf = (token: string, upload: Upload, partNumber: number, checksum?: Uint8Array) => ({
    ...signPart(token, partNumber, checksum),
    headers: { 'Content-Length': String(partSizeOf(upload, partNumber)) },
  });

  return backendMethods('OrvoBotService', AttachmentsMethods, {
    resolveOrvoBotAttachmentReads: ({ agentId, paths }, context) => ({
      reads: paths.map((path) => {
        const account = path.startsWith(`/agents/${agentId}/`) && holderOf(callerOf(context), agentId, path);
        const file = account && account.files.find(path, 'store');
        const { files } = callerOf(context);
        if (!file)
          return { path, outcome: files.hasStore() ? ReadOutcome.NOT_IN_STORE : ReadOutcome.NO_STORAGE };
        const facts = { sizeBytes: BigInt(file.sizeBytes), etag: file.digest };
        return { path, outcome: ReadOutcome.STORE, ...facts, ...signRead(account, path) };
      }),
    }),
    beginOrvoBotAttachmentUpload({ agentId, fileName: name, ...request }, context) {
      const account = callerOf(context);
      const sizeBytes = Number(request.sizeBytes);
      const limit = STORE_ATTACHMENT_LIMITS.forName(name);
      account.bots.require(agentId);
      if (name.startsWith('box-')) return { mode: Mode.USE_BOX, useBoxReason: 'asked_by_name' };
      if (name.startsWith('full-')) return { mode: Mode.REFUSED, refusal: Refusal.AGENT_FULL };
      if (sizeBytes > limit)
        return { mode: Mode.REFUSED, refusal: Refusal.TOO_LARGE, limitBytes: BigInt(limit) };

      const partBytes = name.startsWith('parts-') ? SMALL_PART_BYTES : PART_BYTES;
      const isMultipart = request.supportsMultipart && sizeBytes > partBytes;
      const partSizeBytes = isMultipart ? partBytes : sizeBytes;
      const expiresAtMs = Math.floor(clock.now() + SESSION_MS);
      const upload: Upload = {
        account,
        agentId,
        name,
        sizeBytes,
        partSizeBytes,
        expiresAtMs,
        parts: new Map(),
      };
      const uploadToken = randomUUID();
      uploads.set(uploadToken, upload);
      const session = { uploadToken, sessionExpiresAtMs: BigInt(expiresAtMs) };
      return isMultipart
        ? {
            ...session,
            mode: Mode.MULTIPART,
            partSizeBytes: BigInt(partBytes),
            partCount: partCountOf(upload),
          }
        : { ...session, mode: Mode.SINGLE_PUT, put: targetOf(uploadToken, upload, 1) };
    },
    presignOrvoBotAttachmentUploadParts({ uploadToken, parts }, context) {
      const upload = uploadOf(uploadToken, context);
      if (!upload) return { refusal: Refusal.EXPIRED };
      if (parts.length === 0) return { put: targetOf(uploadToken, upload, 1) };
      return {
        parts: parts.map(({ partNumber, checksumSha256 }) => ({
          partNumber,
          offsetBytes: BigInt((partNumber - 1) * upload.partSizeBytes),
          sizeBytes: BigInt(partSizeOf(upload, partNumber)),
          target: targetOf(uploadToken, upload, partNumber, checksumSha256),
        })),
      };
    },
    completeOrvoBotAttachmentUpload({ uploadToken }, context) {
      const upload = uploadOf(uploadToken, context);
      if (!upload) return { refusal: Refusal.EXPIRED };
      const { account, agentId, name, parts } = upload;
      // An app that lost the answer asks again.
      if (upload.alias === undefined) {
        if (parts.size < partCountOf(upload)) return { refusal: Refusal.INCOMPLETE };
        const bytes = Buffer.concat([...parts].sort(([a], [b]) => a - b).map(([, part]) => part));
        upload.alias = account.files.put({ agentId, name, bytes });
        parts.clear();
      }
      return { alias: upload.alias, fileName: name, sizeBytes: BigInt(upload.sizeBytes) };
    },
    abortOrvoBotAttachmentUpload({ uploadToken }, context) {
      if (uploadOf(uploadToken, context)) uploads.delete(uploadToken);
      return {};
    },
  });
}
