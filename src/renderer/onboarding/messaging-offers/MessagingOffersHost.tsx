import { useEffect } from 'react';
import { useMessagingPrompt } from '../../client/channels/useMessagingPrompt.ts';
import { useFeatureGateState } from '../../client/experiments/featureGates.ts';
import { useClient } from '../../client/useClient.tsx';
import { hasBegunTyping } from '../../platform/input/textFields.ts';
import { useStore, useStoreSelector } from '../../platform/stores/useStoreSelector.ts';
import { MessagingOfferLoader } from './MessagingOfferLoader.tsx';

/** Offers to link the user's phone. The backend says whether this start is the moment for it. */
export function MessagingOffersHost() {
  const { firstRun, roster } = useClient();
  const isDeferred = useStore(firstRun.onboardedThisSession);
  const { offer, askOnLaunch, noteLaunchTaken } = useMessagingPrompt();
  const isTextingOn = useFeatureGateState('orvo_bot_messaging') === 'on';
  const isCodeOn = useFeatureGateState('orvo_bot_messaging_send_code_link') === 'on';
  const hasBot = useStoreSelector(
    roster.snapshots,
    ({ agents, loadState }) => loadState === 'ready' && agents.rows.length > 0,
  );
  const isTheMoment = isTextingOn && isCodeOn && hasBot && !isDeferred;
  useEffect(() => {
    if (isDeferred) noteLaunchTaken();
    else if (isTheMoment) askOnLaunch(hasBegunTyping);
  }, [isDeferred, isTheMoment, askOnLaunch, noteLaunchTaken]);
  return offer && <MessagingOfferLoader key={offer.offerId} offer={offer} />;
}
