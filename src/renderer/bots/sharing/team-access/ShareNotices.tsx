import { useEffect, useState } from 'react';
import { useFeatureGate, useLogGateExposure } from '../../../client/experiments/featureGates.ts';
import type { BotSharing } from '../../../client/sharing/botSharing.ts';
import { useClient } from '../../../client/useClient.tsx';
import { Button } from '../../../platform/ui-kit/buttons/Button.tsx';
import { KitText } from '../../../platform/app-kit/text/KitText.tsx';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { useStoreSelector } from '../../../platform/stores/useStoreSelector.ts';
import { text } from './messages.ts';

const DISCLOSURE_GATE = 'orvo_bot_pre_share_disclosure';

/** What sharing means, until the user has read it once. */
export function ShareIntro({
  botId,
  sharing,
  isShown,
}: {
  botId: string;
  sharing: BotSharing;
  isShown: boolean;
}) {
  const say = useTranslate();
  const { uiState, reports } = useClient();
  const dismiss = () => {
    uiState.dismissShareIntro();
    reports.reportBotShare({ action: 'intro_dismissed', agentId: botId, audience: sharing.audience });
  };
  const words = say(sharing.availability.isSharedThroughTeamCopy ? text.copyIntro : text.intro);
  return <Notice {...{ words, isShown }} onDismiss={dismiss} />;
}

function useShareDisclosure(botId: string) {
  const { uiState } = useClient();
  return {
    isDismissed: useStoreSelector(uiState.shareDisclosureDismissedAgentIds, (ids) => ids.includes(botId)),
    dismiss: () => uiState.dismissShareDisclosure(botId),
  };
}

/** Stands in for the list of resources, where no alert will show it. */
export function ShareDisclosure({ botId }: { botId: string }) {
  const logExposure = useLogGateExposure();
  useEffect(() => logExposure(DISCLOSURE_GATE), [logExposure]);
  const { isDismissed, dismiss } = useShareDisclosure(botId);
  const isShown = useFeatureGate(DISCLOSURE_GATE) && !isDismissed;
  return <Notice words={useTranslate()(text.disclosure)} isShown={isShown} onDismiss={dismiss} />;
}

/** A notice that folds away can't be focused or pressed any more. */
function Notice({ words, isShown, onDismiss }: { words: string; isShown: boolean; onDismiss(): void }) {
  const say = useTranslate();
  const [isPresent, setPresent] = useState(isShown);
  if (isShown && !isPresent) setPresent(true);
  if (!isPresent) return null;
  return (
    <div
      className="tamb-share-notice"
      inert={!isShown}
      aria-hidden={!isShown}
      onAnimationEnd={() => setPresent(isShown)}
    >
      <div>
        <KitText as="p" level="label" color="secondary">
          {words}
        </KitText>
        <Button
          size="sm"
          variant="ghost"
          onClick={({ currentTarget }) => {
            currentTarget.closest<HTMLElement>('[data-share-panel]')?.focus();
            onDismiss();
          }}
        >
          {say(text.gotIt)}
        </Button>
      </div>
    </div>
  );
}
