import { useEffect, useRef, useState } from 'react';
import type { DesktopClient } from '../../client/transport/desktopClient.ts';
import { placeOfLanded, stageIntoTurn } from '../../platform/attachments/stageIntoTurn.ts';
import { reportOutcome } from '../../platform/errorReports.ts';

export interface StagedFile {
  path: string;
  name: string;
  size: number;
  /** An address of its picture in this page; null for what is none. */
  pictureUrl: string | null;
}

type StagingCalls = Pick<DesktopClient, 'stageAttachmentFile' | 'discardStagedAttachment'>;

/** The files that go out with the next prompt. */
export function useStagedFiles(desktop: StagingCalls) {
  const [staged, showStaged] = useState<readonly StagedFile[]>([]);
  const newest = useRef(staged);
  const turns = useRef(new Set<Promise<void>>());
  /** Rises when all are given up, and those that are still on their way with them. */
  const generation = useRef(0);
  const [running, setRunning] = useState(0);
  const [notice, setNotice] = useState<string | null>(null);
  const pictures = useRef<string[]>([]);

  useEffect(() => {
    // Nothing shows a picture whose file has gone.
    const shown = staged.flatMap(({ pictureUrl }) => pictureUrl ?? []);
    for (const url of pictures.current) if (!shown.includes(url)) URL.revokeObjectURL(url);
    pictures.current = shown;
  }, [staged]);

  const setStaged = (change: (all: readonly StagedFile[]) => readonly StagedFile[]) => {
    newest.current = change(newest.current);
    showStaged(newest.current);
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
        if (facts) setStaged((all) => all.toSpliced(placeOfLanded(all, landing), 0, { path, ...facts }));
      },
    });
    setRunning((count) => count - 1);
    if (own === generation.current) setNotice(said);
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
    async whenStaged() {
      await Promise.allSettled(turns.current);
      return newest.current;
    },
    remove(path: string) {
      setStaged((all) => all.filter((file) => file.path !== path));
      discard(path);
    },
    giveUp() {
      generation.current++;
      for (const { path } of newest.current) discard(path);
      setStaged(() => []);
      setNotice(null);
    },
    clear() {
      setStaged(() => []);
      setNotice(null);
    },
  };
}
