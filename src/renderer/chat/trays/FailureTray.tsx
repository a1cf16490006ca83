import { useState } from 'react';
import { useDashboardActionInvoker } from '../../client/usage/dashboardActions.ts';
import { useTexts } from '../../platform/messages/useTranslate.ts';
import { RollBackButton, StartFreshButton } from './conversationButtons.tsx';
import { failureTrayBanner } from './failureTrayBanner.ts';
import type { ConversationAction, Tray } from './tray.ts';
import type { TrayButton, TrayIntent } from './trayActions.ts';
import { TrayBanner } from './TrayBanner.tsx';

export interface FailureTrayProps {
  tray: Tray;
  repeats: number;
  onDismiss: () => void;
  onOpenBuyCredits: () => void;
  onEditBlockedMessage: (agentId: string) => void;
  /** Absent unless the user's message is the last thing said. */
  onAskAgain?: () => void;
}

export function FailureTray(props: FailureTrayProps) {
  const { tray, repeats, onDismiss, onOpenBuyCredits, onEditBlockedMessage, onAskAgain } = props;
  const { stateOf: upgradeStateOf, click } = useDashboardActionInvoker();
  const [conversationAction, onConversationAction] = useState<ConversationAction['kind'] | null>(null);
  // The box takes its time to remove the tray, in which a second press would ask once more.
  const [hasAsked, setHasAsked] = useState(false);
  const banner = failureTrayBanner(useTexts(), {
    tray,
    repeats,
    agentId: tray.agentId,
    conversationAction,
    upgradeStateOf,
    isPromptUnanswered: onAskAgain !== undefined && !hasAsked,
  });

  const follow = (intent: TrayIntent) => {
    if (intent.kind === 'buy-credits') onOpenBuyCredits();
    if (intent.kind === 'upgrade-cta') click(intent.key, intent.cta);
    if (intent.kind === 'ask-again') {
      setHasAsked(true);
      onDismiss();
      onAskAgain?.();
    }
  };
  const ownButton = ({ intent, label, emphasis, availability }: TrayButton) => {
    const shared = { label, emphasis, isHeld: availability === 'disabled', onConversationAction, onDismiss };
    if (intent.kind === 'start-fresh') return <StartFreshButton {...intent} {...shared} />;
    if (intent.kind !== 'roll-back') return null;
    return <RollBackButton {...intent} {...shared} onEditBlockedMessage={onEditBlockedMessage} />;
  };
  return <TrayBanner {...{ tray, banner, onDismiss, ownButton }} onIntent={follow} />;
}
