import { reportDesktopDurableFileLine } from '../../foundation/durable/fileLog.ts';
import { readObsidianVaultPath, writeObsidianVaultPath } from '../../foundation/durable/obsidianVault.ts';
import type { MainEdgeHandlers } from '../hostArea.ts';

/** The folder of notes that Bots may use. Only the system's own picker can name it, never a page. */
export function obsidianHandlers({
  folder,
  pickFolder,
}: {
  folder: string;
  pickFolder(): Promise<string | null>;
}) {
  const readObsidianVault = async () => {
    const path = await readObsidianVaultPath(folder, reportDesktopDurableFileLine);
    return path === null ? null : { path };
  };
  return {
    readObsidianVault,
    async chooseObsidianVault() {
      const path = await pickFolder();
      if (path !== null) await writeObsidianVaultPath(folder, path);
      return readObsidianVault();
    },
    clearObsidianVault: () => writeObsidianVaultPath(folder, null),
  } satisfies Partial<MainEdgeHandlers>;
}
