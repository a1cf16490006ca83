import { useEffect } from 'react';
import type { BotFile } from '../../contracts/host/botContents.ts';
import { plainFileName } from '../../foundation/model/files/plainFileName.ts';
import { useOrvoBotFiles, useOrvoBotUserFiles } from '../client/directory/useOrvoBotFiles.ts';
import type { ReadView } from '../client/reads/readView.tsx';
import { useClient } from '../client/useClient.tsx';

/** What removing a file takes: its path in the user's own store, or the file as it was read from the Bot's. */
export type StoreFileRemoval =
  { store: 'user'; agentId: string; path: string } | { store: 'bot'; agentId: string; file: BotFile };

export interface LibraryStoreFile {
  key: string;
  name: string;
  updatedAtMs: number;
  removal: StoreFileRemoval | null;
}

/** The files that the Bot reads: those that only the user's own chats see, and those that all of its users share. */
export function useLibraryStoreFiles(agentId: string | null): {
  personal: ReadView<LibraryStoreFile[]>;
  shared: ReadView<LibraryStoreFile[]>;
} {
  const { orvoBotFiles } = useClient();
  useEffect(() => {
    if (agentId !== null) orvoBotFiles.entryFor(agentId).refresh();
  }, [orvoBotFiles, agentId]);
  const personal = useOrvoBotUserFiles(agentId).map(({ files }) =>
    files.map(
      ({ path, name, updatedAtMs }): LibraryStoreFile => ({
        key: `user-store-file:${path}`,
        name: plainFileName(name),
        updatedAtMs,
        removal: agentId === null ? null : { store: 'user', agentId, path },
      }),
    ),
  );
  const shared = useOrvoBotFiles(agentId).map(({ files, canEdit }) =>
    files.map(
      (file): LibraryStoreFile => ({
        key: `bot-store-file:${file.path}`,
        name: plainFileName(file.name),
        updatedAtMs: file.updatedAtMs,
        removal: agentId === null || !canEdit ? null : { store: 'bot', agentId, file },
      }),
    ),
  );
  return { personal, shared };
}
