import { useCallback, useEffect } from 'react';
import type { MessagingOffer } from '../../client/channels/messagingPrompt.ts';
import { useMessagingPrompt } from '../../client/channels/useMessagingPrompt.ts';
import { TextingLineLinkDialog } from '../../messaging/link/TextingLineLinkDialog.tsx';

export function MessagingOfferDialog({ offer }: { offer: MessagingOffer }) {
  const { noteShown, noteAtIntro, finish } = useMessagingPrompt();
  const { offerId } = offer;
  useEffect(() => noteShown(), [noteShown]);
  const noteIntro = useCallback(
    (isAtIntro: boolean) => noteAtIntro(offerId, isAtIntro),
    [noteAtIntro, offerId],
  );
  return <TextingLineLinkDialog intro={offer} onAtIntroChange={noteIntro} onClose={() => finish(offerId)} />;
}
