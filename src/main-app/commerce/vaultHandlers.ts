import type { MainEdgeHandlers } from '../hostArea.ts';
import type { AddressLookup } from './address-lookup/addressLookup.ts';
import { createCancellableRuns } from './cancellableRuns.ts';
import type { CardImageScreen } from './card-photos/imageScreen.ts';
import type { OrvoBotUserProfileClient } from './clients/userProfile.ts';
import type { OrvoBotVaultClient } from './clients/vault.ts';

export interface VaultHandlerDeps {
  vault: OrvoBotVaultClient;
  cardImageScreen: CardImageScreen;
  addressLookup: AddressLookup;
  userProfile: OrvoBotUserProfileClient;
  openOutside(url: string): Promise<void>;
}

const CAMERA_SETTINGS = 'x-apple.systempreferences:com.apple.preference.security?Privacy_Camera';

export function vaultHandlers({
  vault,
  cardImageScreen,
  addressLookup,
  userProfile,
  openOutside,
}: VaultHandlerDeps) {
  const photoReads = createCancellableRuns();
  return {
    listOrvoBotVaultCredentials: vault.list,
    putOrvoBotVaultCredential: vault.put,
    createOrvoBotVaultLogins: vault.createLogins,
    deleteOrvoBotVaultCredential: ({ id }) => vault.remove(id),
    putOrvoBotVaultContact: vault.putContact,
    createOrvoBotVaultCard: vault.createCard,
    updateOrvoBotVaultCard: vault.updateCard,
    getOrvoBotDefaultPaymentMethod: vault.readDefaultPaymentMethod,
    setOrvoBotDefaultPaymentMethod: ({ method }) => vault.writeDefaultPaymentMethod(method),
    listTeamBotVaultLogins: ({ serverId }) => vault.listTeamBot(serverId),
    putTeamBotVaultLogin: vault.putTeamBot,
    deleteTeamBotVaultLogin: vault.removeTeamBot,

    readOrvoBotCardPhoto: ({ readId, photos }) =>
      photoReads.run(readId, (signal) => vault.readCardPhoto({ photos }, signal)),
    cancelOrvoBotCardPhotoRead: async ({ readId }) => photoReads.cancel(readId),
    screenOrvoBotCardImage: cardImageScreen.screen,
    openCameraSettings: () => openOutside(CAMERA_SETTINGS),

    suggestAddresses: ({ query, sessionToken }) => addressLookup.suggest(query, sessionToken),
    resolveAddress: ({ suggestion, sessionToken }) => addressLookup.resolve(suggestion, sessionToken),

    getOrvoBotUserProfile: userProfile.get,
    setOrvoBotUserProfileSelfie: userProfile.setSelfie,
    deleteOrvoBotUserProfileSelfie: ({ accountSlot }) => userProfile.deleteSelfie(accountSlot),
    listOrvoBotTryOnImages: ({ productId }) => userProfile.listTryOnImages(productId),
    deleteOrvoBotTryOnImage: userProfile.deleteTryOnImage,
  } satisfies Partial<MainEdgeHandlers>;
}
