import {
  isTextPreviewableName,
  TEXT_PREVIEW_BYTES,
  textPreviewOf,
} from '../../../../foundation/model/files/textPreview.ts';
import { withoutAbsent } from '../../../../foundation/withoutAbsent.ts';
import { type MediaSource, writeMediaAddress } from '../../served-media/mediaAddress.ts';
import type { MainEdgeHandlers } from '../../../hostArea.ts';
import type { BoundMediaGate } from '../../served-media/accountMediaGate.ts';
import { readWithinAccount } from '../../readWithinAccount.ts';
import { readAttachmentBytesCapped, readLocalBytes } from './bytePreview.ts';
import { resolveAttachmentMedia, type ResolveMediaDeps } from './mediaForPages.ts';
import { parseRemotePath } from './storePaths.ts';

export function readHandlers(
  deps: Omit<ResolveMediaDeps, 'addressOf'> & {
    gate: BoundMediaGate;
    reportFailure(leg: string, error: unknown): void;
    /** The form of an address that scripts may fetch, and in which players can seek. */
    loadable(address: string): string;
  },
) {
  const { reads, gate, reportFailure } = deps;
  const { localStagedPath } = deps.staging;
  const addressOf = (source: MediaSource, path: string) => {
    const accountToken = gate.mediaTokenFor(gate.slot());
    return deps.loadable(writeMediaAddress('media', { source, path, accountToken }));
  };
  return {
    resolveAttachmentMedia: (request) =>
      readWithinAccount(gate, request.viewSlot, () =>
        resolveAttachmentMedia(request, { ...deps, addressOf }),
      ),
    readAttachmentText: ({ path, agentId, viewSlot }) =>
      readWithinAccount(gate, viewSlot, async () => {
        if (localStagedPath(path)) return readStagedText(path);
        return parseRemotePath(path)
          ? reads.readAttachmentText({ path, ...withoutAbsent({ agentId }) })
          : null;
      }),
    readAttachmentBytes: ({ viewSlot, ...request }) =>
      readWithinAccount(gate, viewSlot, () =>
        readAttachmentBytesCapped(request, { reads, localStagedPath, addressOf }).catch((error: unknown) => {
          reportFailure('read-bytes', error);
          throw error;
        }),
      ),
  } satisfies Partial<MainEdgeHandlers>;
}

async function readStagedText(path: string) {
  const start = await readLocalBytes(path, Infinity, TEXT_PREVIEW_BYTES);
  if (start?.kind !== 'bytes') return null;
  return isTextPreviewableName(path)
    ? textPreviewOf(start.bytes, start.size)
    : ({ kind: 'binary', bytes: start.size } as const);
}
