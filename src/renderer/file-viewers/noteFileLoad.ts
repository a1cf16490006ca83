import { createContext, use, useEffect } from 'react';
import type { ArtifactLoadStatus } from '../client/cloud-agents/useArtifactStages.ts';
import type { BytesLoad, TextLoad } from '../media/files/fileLoad.ts';

/** Tells a file's frame how the file loads. The frame stays mounted during a retry, and reports how that ends. */
export const NoteFileLoadContext = createContext<(status: ArtifactLoadStatus) => void>(() => {});

function statusOf(load: TextLoad | BytesLoad | null): ArtifactLoadStatus {
  if (!load) return 'pending';
  if ('isFailed' in load) return 'retryable';
  const { status } = load.read === 'text' ? load.text : load.bytes;
  if (status === 'missing') return 'failed';
  // When a text is too large, its start is read next.
  return status === 'too-large' ? 'retryable' : 'ready';
}

export function useNoteFileStatus(status: ArtifactLoadStatus): void {
  const note = use(NoteFileLoadContext);
  useEffect(() => note(status), [note, status]);
}

export const useNoteFileLoad = (load: TextLoad | BytesLoad | null): void => useNoteFileStatus(statusOf(load));
