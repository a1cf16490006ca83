import type { StagedFile } from '../../../contracts/bridges/desktopPanel.ts';
import type { StagingResult } from '../../../contracts/host/attachments.ts';

/** The files that the panel itself has staged: it may send these and no other, and each of them once. */
export interface StagedFiles {
  note(result: StagingResult): StagingResult;
  has(path: string): boolean;
  paths(): string[];
  drop(path: string): void;
  /** False, and nothing is taken, when one of them isn't the panel's. */
  take(files: readonly StagedFile[]): boolean;
  /** Nothing was sent after all. */
  giveBack(files: readonly StagedFile[]): void;
}

export function createStagedFiles(): StagedFiles {
  const paths = new Set<string>();
  return {
    note(result) {
      if (result.ok) paths.add(result.path);
      return result;
    },
    has: (path) => paths.has(path),
    paths: () => [...paths],
    drop: (path) => void paths.delete(path),
    take(files) {
      const taken = new Set(files.map(({ path }) => path));
      if (taken.size < files.length || !taken.isSubsetOf(paths)) return false;
      for (const path of taken) paths.delete(path);
      return true;
    },
    giveBack(files) {
      for (const { path } of files) paths.add(path);
    },
  };
}
