import { reportDesktopDurableFileLine } from '../../foundation/durable/fileWarnings.ts';
import {
  readObsidianVaultPath,
  withholdObsidianVault,
  writeObsidianVaultPath,
} from '../../foundation/durable/obsidianVault.ts';
import { reportDesktopEdgeFailure } from '../../foundation/errors/edgeFailures.ts';
import { invariant } from '../../foundation/errors/invariant.ts';
import type { DesktopSettingsStore } from '../../main-core/settings/settingsStore.ts';
import type { ExperimentsService } from '../accounts/experiments/experimentsService.ts';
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

/** Bots use the vault without asking the host, which alone knows the account's gates. */
export function followObsidianGate({
  folder,
  settings,
  experiments,
}: {
  folder: string;
  settings: Pick<DesktopSettingsStore, 'getActiveAccountScope'>;
  experiments: Pick<ExperimentsService, 'checkFeatureGate' | 'isAuthenticatedBootstrapPending' | 'subscribe'>;
}): void {
  const follow = () => {
    const accountScope = settings.getActiveAccountScope();
    if (accountScope === undefined || experiments.isAuthenticatedBootstrapPending()) return;
    const isOn = experiments.checkFeatureGate('orvo_bot_apple_apps', { disableExposureLog: true });
    withholdObsidianVault({ folder, accountScope }, !isOn).catch((error: unknown) =>
      reportDesktopEdgeFailure('local-tools', 'obsidian-gate', error),
    );
  };
  experiments.subscribe(follow);
  follow();
}
