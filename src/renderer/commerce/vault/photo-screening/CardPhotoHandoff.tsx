import { useEffect } from 'react';
import { useFeatureGate } from '../../../client/experiments/featureGates.ts';
import { useClient } from '../../../client/useClient.tsx';
import { reportOutcome } from '../../../platform/errorReports.ts';
import { lazyModule } from '../../../platform/lazyModule.tsx';
import { useStore } from '../../../platform/stores/useStoreSelector.ts';
import { CARD_PHOTOS_GATE, VAULT_GATE, warmCardPhotoScreen } from './screenCardPhotos.ts';

const VaultCardDialog = lazyModule(() => import('../cards/VaultCardDialog.tsx')).component(
  (module) => module.VaultCardDialog,
);

/** Opens the vault’s card dialog with the photos that a composer hands over. */
export function CardPhotoHandoff() {
  const client = useClient();
  const { cardPhotos } = client;
  const files = useStore(cardPhotos.cardPhotoHandoff);
  const isVaultOn = useFeatureGate(VAULT_GATE);
  const isOn = useFeatureGate(CARD_PHOTOS_GATE) && isVaultOn;
  useEffect(() => {
    if (isOn && cardPhotos.canScreen) reportOutcome('composer-card-photos', warmCardPhotoScreen(client));
  }, [isOn, cardPhotos, client]);
  if (!files || !isOn) return null;
  return (
    <VaultCardDialog
      target={{ kind: 'add', initialFiles: files }}
      onClose={cardPhotos.clearCardPhotoHandoff}
    />
  );
}
