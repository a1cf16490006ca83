import { useMemo } from 'react';
import type { BotFileListing, UserStoreFile } from '../../../contracts/host/botContents.ts';
import { useStore } from '../../platform/stores/useStoreSelector.ts';
import { useAction } from '../actions/useAction.ts';
import type { ReadView } from '../reads/readView.tsx';
import { useKeyedStoreRead } from '../reads/useStoreRead.ts';
import { useClient } from '../useClient.tsx';
import { text } from './messages.ts';

const BOT_FILES = { name: 'bot-files', copy: text.filesFailed };
const USER_FILES = { name: 'bot-user-files', copy: text.filesFailed };

export const useOrvoBotFiles = (agentId: string | null): ReadView<BotFileListing> =>
  useKeyedStoreRead(BOT_FILES, agentId, useClient().orvoBotFiles);

/** The files that only the user's own chats with the Bot see. */
export function useOrvoBotUserFiles(agentId: string | null): ReadView<{ files: UserStoreFile[] }> {
  const { userStoreSnapshotsFor: snapshotsFor, refreshUserStore: refresh } = useClient().orvoBotFiles;
  const store = useMemo(() => ({ snapshotsFor, refresh }), [snapshotsFor, refresh]);
  return useKeyedStoreRead(USER_FILES, agentId, store).emptyAs({ files: [] });
}

export function useOrvoBotFileActions() {
  const { orvoBotFiles } = useClient();
  const uploading = useAction(orvoBotFiles.upload);
  const removing = useAction(orvoBotFiles.remove);
  const removingOwn = useAction(orvoBotFiles.removeUserStore);
  return {
    refresh: orvoBotFiles.refresh,
    upload: uploading.run,
    remove: removing.run,
    /** Takes a file out of the user's own store. */
    removeOwn: removingOwn.run,
    isUploading: uploading.isPending,
    isRemoving: useStore(orvoBotFiles.removals) > 0,
    uploadFailure: uploading.failure,
    removeFailure: removing.failure,
  };
}
