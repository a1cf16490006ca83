import type { ClientModule, ModuleDeps } from '../clientModule.ts';
import { combineLifecycles } from '../lifecycle.ts';
import { type CardPhotos, createCardPhotos } from './cardPhotos.ts';
import { createVaultStore, type VaultStore } from './vault.ts';

// LATER(commerce): the `passkey` store.
export interface VaultMembers {
  orvoBotVault: VaultStore;
  cardPhotos: CardPhotos;
}

export function createVaultModule(deps: ModuleDeps): ClientModule<VaultMembers> {
  const orvoBotVault = createVaultStore(deps);
  return {
    members: { orvoBotVault, cardPhotos: createCardPhotos(deps) },
    ports: {},
    lifecycle: combineLifecycles(orvoBotVault),
  };
}
