import { createHostResource, type HostReadDeps } from '../reads/hostReads.ts';

/** The folder of notes that Bots may use. */
export function createObsidianVaultStore(deps: HostReadDeps) {
  const { desktop } = deps;
  const { snapshots, load, refresh, reset, dispose } = createHostResource(deps, {
    domain: 'permissions',
    operation: 'readObsidianVault',
    freshMs: 0,
    read: async () => ({ path: (await desktop.readObsidianVault())?.path ?? null }),
  });
  return {
    snapshots,
    load,
    async choose() {
      const chosen = await desktop.chooseObsidianVault();
      await refresh();
      return chosen;
    },
    async clear() {
      await desktop.clearObsidianVault();
      await refresh();
    },
    reset,
    dispose,
  };
}
