import { createHash, randomUUID } from 'node:crypto';
import type { BotFile, BotFileListing, UserStoreFile } from '../../../contracts/host/botContents.ts';
import type { ArgsOf } from '../../../contracts/host/mainEdge.ts';
import type { HostEvents } from '../../../contracts/host/mainEdgeEvents.ts';
import { TambDomainError } from '../../../foundation/errors/domainError.ts';
import {
  MemoriesAndFilesMethods,
  type OrvoBotAgentFile,
  type OrvoBotUserStoreFile,
} from '../../../proto/duzaziru/v1/memories_and_files_pb.js';
import { serviceOf } from '../../../proto/serviceOf.ts';
import { ignoreNotFound } from '../../accounts/backend/connectErrors.ts';
import { type BotClientDeps, botClient, requireField } from '../clients/botClient.ts';

const FilesService = serviceOf('duzaziru.v1.OrvoBotService', MemoriesAndFilesMethods);

const UPLOAD_TIMEOUT_MS = 5 * 60_000;
const PIECE_BYTES = 256 * 1024;

export interface FilesClientDeps extends BotClientDeps {
  onUploadProgress(progress: HostEvents['bot-file-upload-progress']): void;
}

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

/** The next piece is asked for when the socket has taken the last, which tells how far the upload is. */
function inPieces(bytes: Uint8Array, onProgress: (fraction: number) => void): ReadableStream<Uint8Array> {
  let sent = 0;
  const pull = (stream: ReadableStreamDefaultController<Uint8Array>) => {
    if (sent >= bytes.length) return stream.close();
    onProgress(sent / bytes.length);
    stream.enqueue(bytes.subarray(sent, sent + PIECE_BYTES));
    sent += PIECE_BYTES;
  };
  return new ReadableStream({ pull }, { highWaterMark: 0 });
}

/** A Bot's files, and the user's own files that only their chats with the Bot see. */
export function createFilesClient(deps: FilesClientDeps) {
  const { service, callOptions } = botClient(FilesService, deps);
  const running = new Map<string, AbortController>();

  async function send(
    { agentId, fileName, contentType, bytes }: ArgsOf<'uploadOrvoBotAgentFile'>,
    signal: AbortSignal,
    onProgress: (fraction: number) => void,
  ) {
    const sha256Hex = createHash('sha256').update(bytes).digest('hex');
    const { url, headers, uploadToken } = await service().beginOrvoBotAgentFileUpload(
      { agentId, fileName, contentType, sha256Hex, sizeBytes: BigInt(bytes.length) },
      { ...callOptions, signal },
    );
    const sizedHeaders = new Headers(headers);
    sizedHeaders.set('content-length', String(bytes.length));
    const put = {
      method: 'PUT',
      headers: sizedHeaders,
      body: inPieces(bytes, onProgress),
      duplex: 'half',
      redirect: 'error',
      signal: AbortSignal.any([signal, AbortSignal.timeout(UPLOAD_TIMEOUT_MS)]),
    } as const;
    const response = await deps.access.fetch(url, put);
    await response.body?.cancel();
    if (!response.ok) throw new BotFileUploadError(response.status);
    signal.throwIfAborted();
    const { file } = await service().finishOrvoBotAgentFileUpload({ agentId, uploadToken }, callOptions);
    return fileOf(requireField('FinishOrvoBotAgentFileUpload', 'file', file));
  }

  return {
    async list(agentId: string): Promise<BotFileListing> {
      const { files, totalBytes, canEdit } = await service().listOrvoBotAgentFiles(
        { agentId, pageToken: '' },
        callOptions,
      );
      return { files: files.map(fileOf), totalBytes: Number(totalBytes), canEdit };
    },
    async upload({ progressKey = randomUUID(), ...file }: ArgsOf<'uploadOrvoBotAgentFile'>) {
      const cancel = new AbortController();
      running.set(progressKey, cancel);
      try {
        return await send(file, cancel.signal, (fraction) =>
          deps.onUploadProgress({ progressKey, fraction }),
        );
      } finally {
        running.delete(progressKey);
      }
    },
    async cancelUpload({ progressKey }: ArgsOf<'cancelOrvoBotAgentFileUpload'>) {
      running.get(progressKey)?.abort();
    },
    async remove(file: ArgsOf<'deleteOrvoBotAgentFile'>) {
      await ignoreNotFound(service().deleteOrvoBotAgentFile(file, callOptions));
    },
    async makePrivate(file: ArgsOf<'makeOrvoBotAgentFilePrivate'>) {
      await service().makeOrvoBotAgentFilePrivate(file, callOptions);
    },
    listUserStore: async (agentId: string) => ({
      files: (await service().listOrvoBotUserStoreFiles({ agentId }, callOptions)).files.map(storeFileOf),
    }),
    async removeUserStore(file: ArgsOf<'deleteOrvoBotUserStoreFile'>) {
      await ignoreNotFound(service().deleteOrvoBotUserStoreFile(file, callOptions));
    },
  };
}
