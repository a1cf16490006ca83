import { createHash } from 'node:crypto';
import type { BotFile, BotFileListing, UserStoreFile } from '../../../contracts/host/botContents.ts';
import type { ArgsOf } from '../../../contracts/host/mainEdge.ts';
import { TambDomainError } from '../../../foundation/errors/domainError.ts';
import {
  MemoriesAndFilesMethods,
  type OrvoBotAgentFile,
  type OrvoBotUserStoreFile,
} from '../../../proto/duzaziru/v1/memories_and_files_pb.js';
import { serviceOf } from '../../../proto/serviceOf.ts';
import { type BotClientDeps, botClient, requireMember } from '../clients/botClient.ts';

const FilesService = serviceOf('duzaziru.v1.OrvoBotService', MemoriesAndFilesMethods);

const UPLOAD_TIMEOUT_MS = 5 * 60_000;

class BotFileUploadError extends TambDomainError {
  override name = 'BotFileUploadError';
  readonly status: number;

  constructor(status: number) {
    super(`The upload failed with HTTP ${status}`);
    this.status = status;
  }
}

const storeFileOf = (wire: Omit<OrvoBotUserStoreFile, '$typeName'>): UserStoreFile => ({
  name: wire.name,
  path: wire.path,
  sizeBytes: Number(wire.sizeBytes),
  updatedAtMs: Number(wire.updatedAtMs),
});

const fileOf = (wire: OrvoBotAgentFile): BotFile => ({
  ...storeFileOf(wire),
  contentType: wire.contentType,
  etag: wire.etag,
});

/** A Bot's files, and those of the user's that only their own chats with it see. */
export function createFilesClient(deps: BotClientDeps) {
  const { service, callOptions } = botClient(FilesService, deps);
  return {
    async list(agentId: string): Promise<BotFileListing> {
      const { files, totalBytes, canEdit } = await service().listOrvoBotAgentFiles(
        { agentId, pageToken: '' },
        callOptions,
      );
      return { files: files.map(fileOf), totalBytes: Number(totalBytes), canEdit };
    },
    async upload({ agentId, fileName, contentType, bytes }: ArgsOf<'uploadOrvoBotAgentFile'>) {
      const sha256Hex = createHash('sha256').update(bytes).digest('hex');
      const { url, headers, uploadToken } = await service().beginOrvoBotAgentFileUpload(
        { agentId, fileName, contentType, sha256Hex, sizeBytes: BigInt(bytes.length) },
        callOptions,
      );
      const response = await deps.access.fetch(url, {
        method: 'PUT',
        headers,
        body: new Uint8Array(bytes),
        redirect: 'error',
        signal: AbortSignal.timeout(UPLOAD_TIMEOUT_MS),
      });
      await response.body?.cancel();
      if (!response.ok) throw new BotFileUploadError(response.status);
      const { file } = await service().finishOrvoBotAgentFileUpload({ agentId, uploadToken }, callOptions);
      return fileOf(requireMember('FinishOrvoBotAgentFileUpload', 'file', file));
    },
    async remove(file: ArgsOf<'deleteOrvoBotAgentFile'>) {
      await service().deleteOrvoBotAgentFile(file, callOptions);
    },
    async makePrivate(file: ArgsOf<'makeOrvoBotAgentFilePrivate'>) {
      await service().makeOrvoBotAgentFilePrivate(file, callOptions);
    },
    listUserStore: async (agentId: string) => ({
      files: (await service().listOrvoBotUserStoreFiles({ agentId }, callOptions)).files.map(storeFileOf),
    }),
    async removeUserStore(file: ArgsOf<'deleteOrvoBotUserStoreFile'>) {
      await service().deleteOrvoBotUserStoreFile(file, callOptions);
    },
  };
}
