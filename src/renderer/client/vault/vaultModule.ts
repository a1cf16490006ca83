import type { ClientModule, ModuleDeps } from '../clientModule.ts';
import { combineLifecycles } from '../lifecycle.ts';
import { type CardPhotos, createCardPhotos } from './cardPhotos.ts';
import { createLinkPaymentMethods, type LinkPaymentMethods } from './linkPaymentMethods.ts';
import { createPasskeys, type Passkeys } from './passkeys.ts';
import { createTeamBotLogins, type TeamBotLogins } from './teamBotLogins.ts';
import { createVaultStore, type VaultStore } from './vault.ts';

export interface VaultMembers {
  orvoBotVault: VaultStore;
  teamBotLogins: TeamBotLogins;
  cardPhotos: CardPhotos;
  passkey: Passkeys;
  stripeLinkPaymentMethods: LinkPaymentMethods;
}

export function createVaultModule(deps: ModuleDeps): ClientModule<VaultMembers> {
  const orvoBotVault = createVaultStore(deps);
  const teamBotLogins = createTeamBotLogins(deps);
  const cardPhotos = createCardPhotos(deps);
  const passkey = createPasskeys(deps);
  const stripeLinkPaymentMethods = createLinkPaymentMethods(deps);
  return {
    members: { orvoBotVault, teamBotLogins, cardPhotos, passkey, stripeLinkPaymentMethods },
    ports: { noteEveryFocus: stripeLinkPaymentMethods.noteEveryFocus },
    lifecycle: combineLifecycles(orvoBotVault, teamBotLogins, cardPhotos, passkey, stripeLinkPaymentMethods),
  };
}
