import { useLastingCell } from '../../client/actions/useLastingCell.ts';
import { useDashboardActionInvoker } from '../../client/usage/dashboardActions.ts';
import { useTexts } from '../../platform/messages/useTranslate.ts';
import { useStore } from '../../platform/stores/useStoreSelector.ts';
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
  // The tray stays until the answer comes. A second press before that would take one more message, or ask once more.
  const pressed = useLastingCell<ConversationAction['kind'] | 'ask-again' | null>(`tray:${tray.id}`, null);
  const underWay = useStore(pressed);
  const banner = failureTrayBanner(useTexts(), {
    tray,
    repeats,
    agentId: tray.agentId,
    conversationAction: underWay === 'ask-again' ? null : underWay,
    upgradeStateOf,
    isPromptUnanswered: onAskAgain !== undefined && underWay !== 'ask-again',
  });

  const follow = (intent: TrayIntent) => {
    if (intent.kind === 'buy-credits') onOpenBuyCredits();
    if (intent.kind === 'upgrade-cta') click(intent.key, intent.cta);
    if (intent.kind === 'ask-again') {
      pressed.set('ask-again');
      onDismiss();
      onAskAgain?.();
    }
  };
  const ownButton = ({ intent, label, emphasis, availability }: TrayButton) => {
    const shared = {
      label,
      emphasis,
      isHeld: availability === 'disabled',
      isRunning: underWay === intent.kind,
      onConversationAction: pressed.set,
      onDismiss,
    };
    if (intent.kind === 'start-fresh') return <StartFreshButton {...intent} {...shared} />;
    if (intent.kind !== 'roll-back') return null;
    return <RollBackButton {...intent} {...shared} onEditBlockedMessage={onEditBlockedMessage} />;
  };
  return <TrayBanner {...{ tray, banner, onDismiss, ownButton }} onIntent={follow} />;
}
