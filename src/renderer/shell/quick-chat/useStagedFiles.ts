import { useEffect, useRef, useState } from 'react';
import { fileKindOf } from '../../../foundation/model/files/fileKinds.ts';
import type { DraftAttachment } from '../../client/send/drafts/composerDraft.ts';
import type { DesktopClient } from '../../client/transport/desktopClient.ts';
import { insertionIndexOf, stageIntoTurn } from '../../platform/attachments/stageIntoTurn.ts';
import { reportOutcome } from '../../platform/errorReports.ts';

/** What a prompt and the storage hold of a file. */
type SentFile = Pick<DraftAttachment, 'path' | 'name' | 'size'>;

export interface StagedFile extends SentFile {
  size: number;
  /** The picture's address; null for a file that isn't one. */
  pictureUrl: string | null;
}

export type StagingCalls = Pick<
  DesktopClient,
  'stageAttachmentFile' | 'discardStagedAttachment' | 'resolveAttachmentMedia'
>;

export type StagedFiles = ReturnType<typeof useStagedFiles>;

/** The files that go out with the next prompt. */
export function useStagedFiles(desktop: StagingCalls) {
  const [staged, showStaged] = useState<readonly StagedFile[]>([]);
  const newest = useRef(staged);
  const turns = useRef(new Set<Promise<boolean>>());
  const arriving = useRef(new Set<File>());
  /** Rises when all files are given up, including those that are still on their way. */
  const generation = useRef(0);
  const [running, setRunning] = useState(0);
  const [notice, setNotice] = useState<string | null>(null);
  const pictures = useRef<string[]>([]);

  useEffect(() => {
    // The address of a picture isn't needed once its file has gone.
    const shown = staged.flatMap(({ pictureUrl }) => pictureUrl ?? []);
    for (const url of pictures.current) if (!shown.includes(url)) URL.revokeObjectURL(url);
    pictures.current = shown;
  }, [staged]);

  const setStaged = (change: (all: readonly StagedFile[]) => readonly StagedFile[]) => {
    const next = change(newest.current);
    if (next.length === 0 && newest.current.length === 0) return;
    newest.current = next;
    showStaged(next);
  };
  const discard = (path: string) =>
    reportOutcome('discard-attachment', desktop.discardStagedAttachment({ path }));
  const stage = async (files: readonly File[], storeUploads: boolean) => {
    const own = generation.current;
    const known = new Map<string, Omit<StagedFile, 'path'>>();
    setRunning((count) => count + 1);
    const said = await stageIntoTurn({
      files,
      staged: newest.current,
      arriving: arriving.current,
      storeUploads,
      async stage(name, file) {
        const result = await desktop.stageAttachmentFile({ filename: name, file });
        const pictureUrl = file.type.startsWith('image/') ? URL.createObjectURL(file) : null;
        if (result.ok) known.set(result.path, { name, size: file.size, pictureUrl });
        return result;
      },
      onLanded(landing) {
        const { path } = landing;
        if (own !== generation.current) return discard(path);
        const facts = known.get(path);
        if (facts) setStaged((all) => all.toSpliced(insertionIndexOf(all, landing), 0, { path, ...facts }));
      },
    });
    setRunning((count) => count - 1);
    if (own === generation.current) setNotice(said);
    return said === null;
  };

  const showPicture = async (path: string) => {
    const media = await desktop.resolveAttachmentMedia({ source: path, rendition: 'preview' });
    if (media?.kind !== 'image') return;
    setStaged((all) => all.map((file) => (file.path === path ? { ...file, pictureUrl: media.src } : file)));
  };

  return {
    staged,
    notice,
    isStaging: running > 0,
    add(files: readonly File[], { storeUploads }: { storeUploads: boolean }) {
      if (files.length === 0) return;
      const turn = stage(files, storeUploads);
      turns.current.add(turn);
      reportOutcome(
        'quick-chat',
        turn.finally(() => turns.current.delete(turn)),
      );
    },
    /** Resolves once no file is on its way, and says whether all of them have come. */
    async whenStaged() {
      const ends = await Promise.allSettled(turns.current);
      return ends.every((end) => end.status === 'fulfilled' && end.value);
    },
    toSend: (): SentFile[] => newest.current.map(({ path, name, size }) => ({ path, name, size })),
    remove(path: string) {
      setStaged((all) => all.filter((file) => file.path !== path));
      discard(path);
    },
    /**
     * Takes the files out of sight. Those that have landed stay stored, for the account whose prompt they belong to.
     */
    giveUp() {
      generation.current++;
      arriving.current = new Set();
      setStaged(() => []);
      setNotice(null);
    },
    /** Shows files that an earlier page has staged. */
    bringBack(files: readonly SentFile[]) {
      setStaged(() => files.map((file) => ({ size: 0, ...file, pictureUrl: null })));
      for (const { path, name } of files)
        if (fileKindOf(name) === 'image') reportOutcome('quick-chat', showPicture(path));
    },
    /** Drops files that have been sent. Those added since stay for the next prompt. */
    forget(sent: readonly SentFile[]) {
      setStaged((all) => all.filter(({ path }) => !sent.some((file) => file.path === path)));
      setNotice(null);
    },
  };
}
