import type { ApprovalDescription } from '../../foundation/local-tools/approvals.ts';
import { collectGarbage } from '../../foundation/system/collectGarbage.ts';
import { discoverAiTool } from '../ai-tools/discover.ts';
import { BoundedFileReader } from '../files/boundedReader.ts';
import { fileTooLargeText } from '../files/fileLimit.ts';
import { type FileBounds, openConfinedFile, writeConfinedFile } from '../files/openConfined.ts';
import { failureOf } from './errorReplies.ts';
import type { LocalExecutorOptions } from './executorContract.ts';
import type { ExecutorRequest } from './executorRequest.ts';
import { CANCELLED, type InFlight } from './inFlight.ts';

/** Each chunk is copied several times on its way out. */
const CHUNKS_BETWEEN_COLLECTIONS = 4;

type FileRequest = Extract<ExecutorRequest, { kind: 'upload' | 'download' | 'discover-ai-tool' }>;

export interface FileRequestDeps extends FileBounds, Pick<LocalExecutorOptions, 'aiToolConfigDirs'> {
  maxFileBytes: number;
}

function describe(request: FileRequest): ApprovalDescription {
  if (request.kind === 'discover-ai-tool') return { action: 'read-ai-tool-setup', target: request.source };
  return { action: request.kind === 'upload' ? 'write-file' : 'read-file', target: request.path };
}

async function sendFile(requestId: string, reader: BoundedFileReader, { signal, respond }: InFlight) {
  try {
    for (let hasMore = true, sent = 1; hasMore; sent++) {
      const chunk = await reader.read();
      signal.throwIfAborted();
      if (chunk.kind === 'error') throw new Error(chunk.error);
      hasMore = !chunk.last;
      await respond({ kind: 'file', requestId, bytes: chunk.data, hasMore });
      if (sent % CHUNKS_BETWEEN_COLLECTIONS === 0) collectGarbage();
    }
  } finally {
    await reader.close();
  }
}

async function produce(request: FileRequest, inFlight: InFlight, deps: FileRequestDeps): Promise<void> {
  const { maxFileBytes, aiToolConfigDirs } = deps;
  const { origin, signal, respond } = inFlight;
  const { requestId, approvalId, authorization } = request;
  switch (request.kind) {
    case 'upload': {
      const { path, bytes } = request;
      if (bytes.length > maxFileBytes) throw new Error(fileTooLargeText(bytes.length, maxFileBytes));
      // What a user approves is a name. A link could make `notes.txt` stand for a start-up file or a Git hook.
      const isApproved = approvalId || (origin.serverAuthoritative && authorization === 'approval');
      await writeConfinedFile(deps, { path, bytes, followsLinks: !isApproved, signal });
      return respond({ kind: 'file', requestId });
    }
    case 'download':
      return sendFile(
        requestId,
        new BoundedFileReader(() => openConfinedFile(deps, request.path), maxFileBytes),
        inFlight,
      );
    case 'discover-ai-tool': {
      const setup = await discoverAiTool(request.source, { configDirs: aiToolConfigDirs });
      signal.throwIfAborted();
      return respond({ kind: 'file', requestId, bytes: Buffer.from(JSON.stringify(setup)) });
    }
  }
}

export async function handleFileRequest(
  request: FileRequest,
  inFlight: InFlight,
  deps: FileRequestDeps,
): Promise<void> {
  const { gate, signal, respond } = inFlight;
  const use = { ...request, describes: describe(request) };
  const blocked = request.kind === 'upload' ? gate.claimStart(use) : gate.isLocalUseBlocked(use);
  if (blocked !== undefined) return respond(failureOf(request, blocked));
  try {
    await produce(request, inFlight, deps);
  } catch (error) {
    // A write that fails leaves the file as it was.
    if (request.kind === 'upload') gate.releaseStart(use);
    await respond(failureOf(request, signal.aborted ? CANCELLED : error));
  }
}
