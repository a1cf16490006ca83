import { randomUUID } from 'node:crypto';
import type { HandlerContext } from '@connectrpc/connect';
import type { BotFile } from '../../contracts/host/botContents.ts';
import { botFileUploadProblemOf, libraryUsageOf } from '../../foundation/model/files/botFileLimits.ts';
import { DAY_MS } from '../../foundation/timing/durations.ts';
import { MemoriesAndFilesMethods } from '../../proto/duzaziru/v1/memories_and_files_pb.js';
import { backendMethods, callerOf } from '../backend/methods.ts';
import { requireServerBot } from '../bots/botRecord.ts';
import type { CloudParts } from '../parts.ts';
import type { CloudAccount } from '../world/accounts.ts';
import { requireBotFor } from '../sharing/botAccess.ts';
import { Refused } from '../world/refused.ts';
import { savedForBot, savedForCaller, takeFrom } from './contentAccess.ts';
import { startingContentsOf } from './startingContents.ts';

const startingFiles = (botId: string, nowMs: number): BotFile[] =>
  startingContentsOf(botId).files.map(({ name, sizeBytes, daysAgo }) => ({
    name,
    path: `/files/${name}`,
    sizeBytes,
    updatedAtMs: nowMs - daysAgo * DAY_MS,
    contentType: 'application/octet-stream',
    etag: '',
  }));

const ownFilesOf = (context: HandlerContext, agentId: string) =>
  savedForCaller<BotFile[]>(context, agentId, 'own files', () => []);

function put(files: BotFile[], file: BotFile): void {
  const known = files.findIndex(({ name }) => name === file.name);
  files[known < 0 ? files.length : known] = file;
}

function requireRoomFor(
  { name, sizeBytes }: Pick<BotFile, 'name' | 'sizeBytes'>,
  files: readonly BotFile[],
): void {
  if (/^$|^\.|[\\/\p{Cc}]/u.test(name)) throw new Refused('invalid', 'A file can’t have that name.');
  const others = files.filter((file) => file.name !== name);
  const problem = botFileUploadProblemOf(sizeBytes, libraryUsageOf(others));
  if (problem) throw new Refused('invalid', `The file was refused: ${problem.kind}.`);
}

/** `account` is that of the Bot's owner. */
export const botFilesOf = (account: CloudAccount, botId: string, nowMs: number) =>
  account.keep(`shared files of ${botId}`, () => startingFiles(botId, nowMs));

const wireOf = (file: BotFile) => ({
  ...file,
  sizeBytes: BigInt(file.sizeBytes),
  updatedAtMs: BigInt(file.updatedAtMs),
});

/** No call reads a Bot's file back, so only its name and size are kept. */
export function fileMethods({ clock, objectStore }: CloudParts) {
  const filesOf = (context: HandlerContext, agentId: string) =>
    savedForBot(context, agentId, 'shared files', (id) => startingFiles(id, clock.now()));
  const begun = new Map<string, Pick<BotFile, 'contentType' | 'etag'>>();
  return backendMethods('OrvoBotService', MemoriesAndFilesMethods, {
    listOrvoBotAgentFiles({ agentId }, context) {
      const files = filesOf(context, agentId).map(wireOf);
      return {
        files,
        totalBytes: files.reduce((total, { sizeBytes }) => total + sizeBytes, 0n),
        canEdit: requireServerBot(callerOf(context), agentId).owner?.canManage ?? true,
      };
    },
    beginOrvoBotAgentFileUpload({ agentId, fileName: name, sha256Hex, contentType, ...request }, context) {
      requireBotFor(callerOf(context), agentId, 'manage');
      const uploadToken = randomUUID();
      const sizeBytes = Number(request.sizeBytes);
      requireRoomFor({ name, sizeBytes }, filesOf(context, agentId));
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
      // Since the upload began, others may have filled the library, or taken the caller's right away.
      requireBotFor(callerOf(context), agentId, 'manage');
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
      requireRoomFor(file, filesOf(context, agentId));
      put(filesOf(context, agentId), file);
      return { file: wireOf(file) };
    },
    deleteOrvoBotAgentFile({ agentId, name }, context) {
      requireBotFor(callerOf(context), agentId, 'manage');
      takeFrom(filesOf(context, agentId), (file) => file.name === name);
      return {};
    },
    makeOrvoBotAgentFilePrivate({ agentId, name }, context) {
      requireBotFor(callerOf(context), agentId, 'manage');
      const file = {
        ...takeFrom(filesOf(context, agentId), (one) => one.name === name),
        path: `/user/${name}`,
      };
      put(ownFilesOf(context, agentId), file);
      return { file: wireOf(file) };
    },
    listOrvoBotUserStoreFiles: ({ agentId }, context) => ({
      files: ownFilesOf(context, agentId).map(wireOf),
    }),
    deleteOrvoBotUserStoreFile({ agentId, path }, context) {
      takeFrom(ownFilesOf(context, agentId), (file) => file.path === path);
      return {};
    },
  });
}
