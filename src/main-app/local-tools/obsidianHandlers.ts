import { reportDesktopDurableFileLine } from '../../foundation/durable/fileLog.ts';
import { readObsidianVaultPath, writeObsidianVaultPath } from '../../foundation/durable/obsidianVault.ts';
import { invariant } from '../../foundation/errors/invariant.ts';
import type { DesktopSettingsStore } from '../../main-core/settings/settingsStore.ts';
import type { MainEdgeHandlers } from '../hostArea.ts';

/** The folder of notes that an account's Bots may use. Only the system's own picker can name it, never a page. */
export function obsidianHandlers({
  folder,
  settings,
  pickFolder,
}: {
  folder: string;
  settings: Pick<DesktopSettingsStore, 'getActiveAccountScope'>;
  pickFolder(): Promise<string | null>;
}) {
  const requireOwner = () => {
    const accountScope = settings.getActiveAccountScope();
    invariant(accountScope !== undefined, 'Choosing a vault requires sign-in.');
    return { folder, accountScope };
  };
  const readObsidianVault = async () => {
    if (settings.getActiveAccountScope() === undefined) return null;
    const path = await readObsidianVaultPath(requireOwner(), reportDesktopDurableFileLine);
    return path === null ? null : { path };
  };
  return {
    readObsidianVault,
    async chooseObsidianVault() {
      // Taken first: the account may change while the picker is open.
      const owner = requireOwner();
      const path = await pickFolder();
      if (path !== null) await writeObsidianVaultPath(owner, path);
      return readObsidianVault();
    },
    clearObsidianVault: async () => writeObsidianVaultPath(requireOwner(), null),
  } satisfies Partial<MainEdgeHandlers>;
}
