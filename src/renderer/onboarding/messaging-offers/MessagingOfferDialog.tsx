import { useCallback, useEffect } from 'react';
import type { MessagingOffer } from '../../client/channels/messagingPrompt.ts';
import { useMessagingPrompt } from '../../client/channels/useMessagingPrompt.ts';
import { useFeatureGateState } from '../../client/experiments/featureGates.ts';
import { TextingLineLinkDialog } from '../../messaging/link/TextingLineLinkDialog.tsx';

export function MessagingOfferDialog({ offer }: { offer: MessagingOffer }) {
  const { noteShown, noteAtIntro, finish } = useMessagingPrompt();
  const { offerId, prefill } = offer;
  // When a link opens the app, its gates may come after the backend's answer, so only `off` overrules that.
  const isEligible = useFeatureGateState('orvo_bot_messaging') !== 'off' && offer.isEligible;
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
