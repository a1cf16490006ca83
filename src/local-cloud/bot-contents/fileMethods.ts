import { randomUUID } from 'node:crypto';
import type { HandlerContext } from '@connectrpc/connect';
import type { BotFile } from '../../contracts/host/botContents.ts';
import { MemoriesAndFilesMethods } from '../../proto/duzaziru/v1/memories_and_files_pb.js';
import { backendMethods, callerOf } from '../backend/methods.ts';
import type { CloudParts } from '../parts.ts';
import { Refused } from '../world/refused.ts';
import { keptOfBot, takeFrom } from './keptOfBot.ts';

const filesOf = (context: HandlerContext, agentId: string) =>
  keptOfBot<Record<'shared' | 'own', BotFile[]>>(context, agentId, 'files', () => ({ shared: [], own: [] }));

const wireOf = (file: BotFile) => ({
  ...file,
  sizeBytes: BigInt(file.sizeBytes),
  updatedAtMs: BigInt(file.updatedAtMs),
});

/** No call reads a Bot's file back, so only its name and size are kept. */
export function fileMethods({ clock, objectStore }: CloudParts) {
  const begun = new Map<string, Pick<BotFile, 'contentType' | 'etag'>>();
  return backendMethods('OrvoBotService', MemoriesAndFilesMethods, {
    listOrvoBotAgentFiles({ agentId }, context) {
      const files = filesOf(context, agentId).shared.map(wireOf);
      return {
        files,
        totalBytes: files.reduce((total, { sizeBytes }) => total + sizeBytes, 0n),
        canEdit: true,
      };
    },
    beginOrvoBotAgentFileUpload({ agentId, fileName: name, sha256Hex, contentType, ...request }, context) {
      const uploadToken = randomUUID();
      const sizeBytes = Number(request.sizeBytes);
      const { url, expiresAtMs } = objectStore.signPart(uploadToken, 1, Buffer.from(sha256Hex, 'hex'));
      const sizes = { sizeBytes, partSizeBytes: sizeBytes, expiresAtMs: Number(expiresAtMs) };
      objectStore.uploads.set(uploadToken, {
        account: callerOf(context),
        agentId,
        name,
        parts: new Map(),
        ...sizes,
      });
      begun.set(uploadToken, { contentType, etag: sha256Hex });
      return { uploadToken, finalName: name, url, expiresAtMs };
    },
    finishOrvoBotAgentFileUpload({ agentId, uploadToken }, context) {
      const [upload, facts] = [objectStore.uploads.get(uploadToken), begun.get(uploadToken)];
      if (
        !facts ||
        upload?.account !== callerOf(context) ||
        upload.agentId !== agentId ||
        !upload.parts.has(1)
      )
        throw new Refused('conflict', 'The file hasn’t arrived.');
      objectStore.uploads.delete(uploadToken);
      begun.delete(uploadToken);
      const { name, sizeBytes } = upload;
      const file = { name, path: `/files/${name}`, sizeBytes, updatedAtMs: clock.now(), ...facts };
      const files = filesOf(context, agentId);
      files.shared = [...files.shared.filter((other) => other.name !== name), file];
      return { file: wireOf(file) };
    },
    deleteOrvoBotAgentFile({ agentId, name }, context) {
      takeFrom(filesOf(context, agentId).shared, (file) => file.name === name);
      return {};
    },
    makeOrvoBotAgentFilePrivate({ agentId, name }, context) {
      const files = filesOf(context, agentId);
      const file = { ...takeFrom(files.shared, (one) => one.name === name), path: `/user/${name}` };
      files.own = [...files.own.filter((other) => other.name !== name), file];
      return { file: wireOf(file) };
    },
    listOrvoBotUserStoreFiles: ({ agentId }, context) => ({
      files: filesOf(context, agentId).own.map(wireOf),
    }),
    deleteOrvoBotUserStoreFile({ agentId, path }, context) {
      takeFrom(filesOf(context, agentId).own, (file) => file.path === path);
      return {};
    },
  });
}
