import { useCallback, useEffect } from 'react';
import type { MessagingOffer } from '../../client/channels/messagingPrompt.ts';
import { useMessagingPrompt } from '../../client/channels/useMessagingPrompt.ts';
import { useFeatureGateState } from '../../client/experiments/featureGates.ts';
import { TextingLineLinkDialog } from '../../messaging/link/TextingLineLinkDialog.tsx';

export function MessagingOfferDialog({ offer }: { offer: MessagingOffer }) {
  const { noteShown, noteAtIntro, finish } = useMessagingPrompt();
  const { offerId, prefill } = offer;
  const isTextingOn = useFeatureGateState('orvo_bot_messaging') === 'on';
  const isEligible = offer.isEligible && isTextingOn;
  useEffect(() => noteShown(), [noteShown]);
  const noteIntro = useCallback(
    (isAtIntro: boolean) => noteAtIntro(offerId, isAtIntro),
    [noteAtIntro, offerId],
  );
  return (
    <TextingLineLinkDialog
      intro={{ prefill, isEligible }}
      onAtIntroChange={noteIntro}
      onClose={() => finish(offerId)}
    />
  );
}
