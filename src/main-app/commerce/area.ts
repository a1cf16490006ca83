import type { BackendAccess, FeatureGates } from '../accounts/backend/backendAccess.ts';
import type { HostArea } from '../hostArea.ts';
import { createBackendAddressLookup } from './address-lookup/backend.ts';
import { createBuiltInAddressLookup } from './address-lookup/builtIn.ts';
import { createAddressLookup } from './address-lookup/chooseLookup.ts';
import { loadNativeAddresses } from './address-lookup/native.ts';
import { createCardImageScreen } from './card-photos/imageScreen.ts';
import { withOnDeviceCardPhotoReading } from './card-photos/onDeviceReader.ts';
import { loadTextRecognition, type OnDeviceDeps } from './card-photos/textRecognition.ts';
import { cartHandlers } from './cartHandlers.ts';
import { createCartClient } from './clients/cart.ts';
import { createPasskeyEnrollmentClient } from './clients/passkeyEnrollment.ts';
import { createUserProfileClient } from './clients/userProfile.ts';
import { createVaultClient } from './clients/vault.ts';
import { withoutFailureMessages } from '../main-edge/withoutMessages.ts';
import { createPasskeyCeremonies, type PasskeyCeremonyDeps } from './passkeyCeremony.ts';
import { passkeyHandlers } from './passkeyHandlers.ts';
import { vaultHandlers } from './vaultHandlers.ts';

export interface CommerceDeps extends Omit<PasskeyCeremonyDeps, 'readCeremonyStatus'> {
  access: BackendAccess;
  gates: Pick<FeatureGates, 'checkFeatureGate'>;
  platform: string;
  usesBuiltInAddresses: boolean;
}

/** The vault, card photos, addresses, passkeys and the cart: what the user's Bots shop, pay and fill in forms with. */
export function createCommerceArea(deps: CommerceDeps): HostArea {
  const { access, gates, platform } = deps;
  const onDevice: OnDeviceDeps = {
    platform,
    isOnDeviceEnabled: async () =>
      gates.checkFeatureGate('orvo_bot_vault_card_scan_on_device', { disableExposureLog: false }),
    loadNative: () => loadTextRecognition(platform),
  };
  const addressLookup = deps.usesBuiltInAddresses
    ? createBuiltInAddressLookup()
    : createAddressLookup({
        platform,
        loadNative: () => loadNativeAddresses(platform),
        remote: createBackendAddressLookup({ access }),
      });
  const passkeys = createPasskeyEnrollmentClient({ access });
  const ceremonies = createPasskeyCeremonies({ ...deps, readCeremonyStatus: passkeys.readCeremonyStatus });

  return {
    name: 'commerce',
    handlers: [
      vaultHandlers({
        vault: withOnDeviceCardPhotoReading(createVaultClient({ access }), onDevice),
        cardImageScreen: createCardImageScreen(onDevice),
        addressLookup,
        userProfile: createUserProfileClient({ access }),
        openOutside: deps.openOutside,
      }),
      passkeyHandlers(passkeys, ceremonies),
      cartHandlers(createCartClient({ access })),
    ].map(withoutFailureMessages),
    // The page in the browser is still its account's, and nobody else may ask how it ends.
    noteAccountDeparted: ceremonies.cancelAll,
    noteTeamChanged: null,
    dispose: ceremonies.cancelAll,
  };
}
