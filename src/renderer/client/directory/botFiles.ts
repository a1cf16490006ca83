import type { BotFile } from '../../../contracts/host/botContents.ts';
import type { ArgsOf } from '../../../contracts/host/mainEdge.ts';
import { parentOfSession } from '../../../foundation/model/bots/sessionIds.ts';
import { createCell } from '../../../foundation/resources/cell.ts';
import { shownValue } from '../../../foundation/resources/readState.ts';
import { reportOutcome } from '../../platform/errorReports.ts';
import { changedElsewhere } from '../changedElsewhere.ts';
import type { ModuleDeps } from '../clientModule.ts';
import { combineLifecycles } from '../lifecycle.ts';
import { createKeyedResource } from '../reads/keyedResource.ts';
import { withLostWriteCheck } from '../reads/withLostWriteCheck.ts';
import { text } from './messages.ts';
import { createUploadQueue, type UploadWatch } from './uploadQueue.ts';

/** Both lists of one Bot, for a view that shows them together. */
interface BotFilesEntry {
  retain(): () => void;
  refresh(): void;
}

/** A Bot's files, which all of its users see, and the user's own store for it. */
export function createBotFilesStore({ desktop, session, clock }: ModuleDeps) {
  const shared = createKeyedResource({
    name: 'listOrvoBotAgentFiles',
    read: (agentId) => desktop.listOrvoBotAgentFiles({ agentId }),
    lifetime: 'revalidate',
    clock,
  });
  const userStore = createKeyedResource({
    name: 'listOrvoBotUserStoreFiles',
    read: (agentId) => desktop.listOrvoBotUserStoreFiles({ agentId }),
    lifetime: 'revalidate',
    clock,
  });
  const lists = [shared, userStore];
  const entries = new Map<string, BotFilesEntry>();
  /** How many files are being removed. The menu that began it is gone by then. */
  const removals = createCell(0, { name: 'bot-file-removals' });
  const countRemoval = async (removal: Promise<void>) => {
    removals.update((count) => count + 1);
    try {
      await removal;
    } finally {
      removals.update((count) => count - 1);
    }
  };
  const createEntry = (agentId: string): BotFilesEntry => ({
    retain() {
      const stops = lists.map((list) => list.watch(agentId));
      return () => stops.forEach((stop) => stop());
    },
    refresh() {
      for (const list of lists)
        if (list.snapshotsFor(agentId).get().status !== 'loading') list.refresh(agentId);
    },
  });

  return {
    ...combineLifecycles(...lists),
    snapshotsFor: shared.snapshotsFor,
    refresh: shared.refresh,
    reread: shared.reread,
    userStoreSnapshotsFor: userStore.snapshotsFor,
    refreshUserStore: userStore.refresh,
    entryFor(agentId: string): BotFilesEntry {
      const entry = entries.get(agentId) ?? createEntry(agentId);
      entries.set(agentId, entry);
      return entry;
    },
    uploads: createUploadQueue(session),
    removals,
    async upload(file: ArgsOf<'uploadOrvoBotAgentFile'>, { signal, onProgress }: Partial<UploadWatch> = {}) {
      signal?.throwIfAborted();
      const progressKey = crypto.randomUUID();
      const cancel = () => reportOutcome('bot-files', desktop.cancelOrvoBotAgentFileUpload({ progressKey }));
      signal?.addEventListener('abort', cancel);
      const stopListening = desktop.subscribe({
        'bot-file-upload-progress': (progress) => {
          if (progress.progressKey === progressKey) onProgress?.(progress.fraction);
        },
      });
      const known = shownValue(shared.snapshotsFor(file.agentId).get())?.files;
      const [uploaded] = await withLostWriteCheck(
        desktop.uploadOrvoBotAgentFile({ ...file, progressKey }).then((stored) => [stored]),
        async () =>
          (await desktop.listOrvoBotAgentFiles({ agentId: file.agentId })).files.filter(
            ({ name, sizeBytes, etag }) =>
              name === file.fileName &&
              sizeBytes === file.bytes.length &&
              known?.every((one) => one.name !== name || one.etag !== etag) === true,
          ),
        (found) => found.length > 0,
        signal,
      ).finally(() => {
        signal?.removeEventListener('abort', cancel);
        stopListening();
      });
      await shared.reread(file.agentId);
      return uploaded!;
    },
    /** Refuses if somebody has replaced the file since it was read: theirs would be gone for all. */
    remove(agentId: string, { name, etag }: Pick<BotFile, 'name' | 'etag'>) {
      const removeAsRead = async () => {
        const { files } = await desktop.listOrvoBotAgentFiles({ agentId });
        const isReplaced = files.some((file) => file.name === name && file.etag !== etag);
        if (!isReplaced) await desktop.deleteOrvoBotAgentFile({ agentId, name });
        await shared.reread(agentId);
        if (isReplaced) throw changedElsewhere(text.fileReplaced);
      };
      return countRemoval(removeAsRead());
    },
    async makePrivate({ agentId, name }: ArgsOf<'makeOrvoBotAgentFilePrivate'>) {
      await withLostWriteCheck<BotFile[]>(
        desktop.makeOrvoBotAgentFilePrivate({ agentId, name }).then(() => []),
        async () => (await desktop.listOrvoBotAgentFiles({ agentId })).files,
        (files) => !files.some((file) => file.name === name),
        session.accountScope(),
      );
      const shown = shownValue(shared.snapshotsFor(agentId).get());
      if (shown)
        shared.replace(agentId, { ...shown, files: shown.files.filter((file) => file.name !== name) });
      await Promise.all(lists.map((list) => list.reread(agentId)));
    },
    removeUserStore: (file: ArgsOf<'deleteOrvoBotUserStoreFile'>) =>
      countRemoval(desktop.deleteOrvoBotUserStoreFile(file).then(() => userStore.reread(file.agentId))),
    /** What is attached in the Bot's default session is the Bot's; in a member's own session, the member's. */
    noteChatUploadCommitted: ({ agentId, sessionId = '' }: { agentId: string; sessionId?: string }) =>
      (parentOfSession(sessionId) ? userStore : shared).refresh(agentId),
  };
}
