import { withoutAbsent } from '../../../foundation/withoutAbsent.ts';
import type { AttachmentText } from '../../../contracts/host/attachments.ts';
import { useMemo } from 'react';
import { type MediaAccess, noteMediaFailure, perAccess, useMediaAccess } from '../mediaAccess.ts';
import { createResolutionCache } from '../resolution/resolutionCache.ts';
import { useResolution } from '../resolution/useResolution.ts';
import { useReconnectGeneration } from '../resolution/useResolvedMedia.ts';

type Failed<Read> = { read: Read; isFailed: true; isRefused: boolean };

type TextState =
  | { status: 'missing' }
  | { status: 'binary'; bytes: number }
  | ({ status: 'ready' } & Omit<AttachmentText & { kind: 'text' }, 'kind'>);

type BytesState =
  { status: 'missing' } | { status: 'too-large'; size: number } | { status: 'ready'; bytes: Uint8Array };

export type TextLoad = Failed<'text'> | { read: 'text'; text: TextState };
export type BytesLoad =
  Failed<'bytes'> | { read: 'bytes'; bytes: BytesState; size: number | null; resolvedName: string | null };

async function loadAttachmentText(access: MediaAccess, path: string, agentId?: string): Promise<TextLoad> {
  try {
    const answer = path === '' ? null : await access.readText({ path, ...withoutAbsent({ agentId }) });
    if (!answer) return { read: 'text', text: { status: 'missing' } };
    if (answer.kind === 'binary') return { read: 'text', text: { status: 'binary', bytes: answer.bytes } };
    const { text, truncated, bytes } = answer;
    return { read: 'text', text: { status: 'ready', text, truncated, bytes } };
  } catch (error) {
    return { read: 'text', isFailed: true, ...noteMediaFailure(error) };
  }
}

async function loadAttachmentBytes(
  access: MediaAccess,
  path: string,
  agentId?: string,
  knownSize?: number,
): Promise<BytesLoad> {
  try {
    const answer =
      path === '' ? null : await access.readBytes({ path, ...withoutAbsent({ agentId, knownSize }) });
    if (!answer) return { read: 'bytes', bytes: { status: 'missing' }, size: null, resolvedName: null };
    const { size, resolvedName = null } = answer;
    const bytes: BytesState =
      answer.kind === 'bytes' ? { status: 'ready', bytes: answer.bytes } : { status: 'too-large', size };
    return { read: 'bytes', bytes, size, resolvedName };
  } catch (error) {
    return { read: 'bytes', isFailed: true, ...noteMediaFailure(error) };
  }
}

export interface FileLoadRequest {
  read: 'text' | 'bytes';
  path: string;
  agentId?: string;
}

const isRead = (load: TextLoad | BytesLoad): boolean =>
  !('isFailed' in load) && (load.read === 'text' ? load.text : load.bytes).status === 'ready';

const fileLoadsOf = perAccess((access) => {
  const loaders = new Map<string, () => Promise<TextLoad | BytesLoad>>();
  const cache = createResolutionCache((key) => loaders.get(key)!(), {
    shouldCache: isRead,
    // A file that is closed gives its memory back. Another one may take its place by the time it is opened again.
    retention: { inactiveByteBudget: 0, sizeOf: () => 1 },
  });
  return {
    cache,
    keyFor({ read, path, agentId }: FileLoadRequest, knownSize: number | undefined): string {
      const key = JSON.stringify([read, path, agentId]);
      loaders.set(key, () =>
        read === 'text'
          ? loadAttachmentText(access, path, agentId)
          : loadAttachmentBytes(access, path, agentId, knownSize),
      );
      return key;
    },
  };
});

/** Null while it loads. Views of one file share a load. */
export function useFileLoad(
  { read, path, agentId }: FileLoadRequest,
  knownSize?: number,
  isEnabled = true,
): TextLoad | BytesLoad | null {
  const loads = fileLoadsOf(useMediaAccess());
  const key = useMemo(
    () => loads.keyFor({ read, path, agentId }, knownSize),
    [loads, read, path, agentId, knownSize],
  );
  return useResolution(loads.cache, key, isEnabled, useReconnectGeneration());
}
