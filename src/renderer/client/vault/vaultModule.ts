import type { ClientModule, ModuleDeps } from '../clientModule.ts';
import { combineLifecycles } from '../lifecycle.ts';
import { type CardPhotos, createCardPhotos } from './cardPhotos.ts';
import { createTeamBotLogins, type TeamBotLogins } from './teamBotLogins.ts';
import { createVaultStore, type VaultStore } from './vault.ts';

// LATER(commerce): the `passkey` store.
export interface VaultMembers {
  orvoBotVault: VaultStore;
  teamBotLogins: TeamBotLogins;
  cardPhotos: CardPhotos;
}

export function createVaultModule(deps: ModuleDeps): ClientModule<VaultMembers> {
  const orvoBotVault = createVaultStore(deps);
  const teamBotLogins = createTeamBotLogins(deps);
  const cardPhotos = createCardPhotos(deps);
  return {
    members: { orvoBotVault, teamBotLogins, cardPhotos },
    ports: {},
    lifecycle: combineLifecycles(orvoBotVault, teamBotLogins, cardPhotos),
  };
}
