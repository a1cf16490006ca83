import { useEffect } from 'react';
import type { MessagingOffer } from '../../client/channels/messagingPrompt.ts';
import { useMessagingPrompt } from '../../client/channels/useMessagingPrompt.ts';
import { captureError } from '../../platform/errorReports.ts';
import { lazyModule } from '../../platform/lazyModule.tsx';
import { useStore } from '../../platform/stores/useStoreSelector.ts';

const offerDialog = lazyModule(() => import('./MessagingOfferDialog.tsx'));

/** An offer whose dialog can't be loaded ends without one. */
export function MessagingOfferLoader({ offer }: { offer: MessagingOffer }) {
  const { finish } = useMessagingPrompt();
  const { offerId, prefill } = offer;
  useEffect(() => {
    offerDialog.preload().catch((error: unknown) => {
      captureError(error, { area: 'messaging-prompt', level: 'warning' });
      finish(offerId);
    });
  }, [finish, offerId]);
  const loaded = useStore(offerDialog.loaded);
  return loaded && <loaded.MessagingOfferDialog key={prefill?.prefillId ?? ''} offer={offer} />;
}
