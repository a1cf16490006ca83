import { use } from 'react';
import type { EntryOfKind } from '../../../card-formats/transcriptEntry.ts';
import {
  BILLING_DASHBOARD_URL,
  SPENDING_DASHBOARD_URL,
} from '../../../foundation/model/accounts/usageAction.ts';
import { useLinkOpener } from '../../client/links/linkOpener.ts';
import { type ReplyTarget, replyTargetOf } from '../../client/send/drafts/composerDraft.ts';
import { logicalNonceOf } from '../../client/transcript/nonces.ts';
import { ShellActionsContext } from '../../client/shellActions.ts';
import { useClient } from '../../client/useClient.tsx';
import { useStoreSelector } from '../../platform/stores/useStoreSelector.ts';
import { sendNonceOf } from '../rows/entryTraits.ts';
import { isUserMessage } from './blockedMessageText.ts';
import type { Tray } from './tray.ts';
import { TrayStack } from './TrayStack.tsx';
import { useChatTrays } from './useChatTrays.ts';

export interface ChatTraysProps {
  agentId: string;
  sessionId: string;
  onSend: (prompt: { prompt: string; richText?: string } & ReplyTarget) => void;
  focusPrompt: () => void;
}

/** What went wrong in one conversation. */
export function ChatTrays(props: ChatTraysProps) {
  const trays = useChatTrays(props.agentId, props.sessionId);
  return trays.length > 0 && <WiredTrayStack {...props} trays={trays} />;
}

function WiredTrayStack({
  trays,
  agentId,
  sessionId,
  onSend,
  focusPrompt,
}: ChatTraysProps & { trays: readonly Tray[] }) {
  const openLink = useLinkOpener();
  const { openCredits, openSettings } = use(ShellActionsContext) ?? {};
  const { transcript, roster } = useClient();
  const unanswered = useStoreSelector(transcript.snapshotsFor(agentId, { sessionId }), ({ entries }) => {
    const last = entries.at(-1);
    // A message without a sequence hasn't arrived yet, so it isn't the one that failed.
    return isUserMessage(last) && last.seq !== undefined ? last : null;
  });
  const isAtWork = useStoreSelector(roster.snapshots, ({ agentsById }) => {
    const { isRunning, endedTurn, lastTurnSettlement } = agentsById.get(agentId) ?? {};
    const nonce = unanswered && sendNonceOf(unanswered);
    // If the prompt's own turn has ended, the Bot is at work in another chat.
    const hasEnded = [endedTurn, lastTurnSettlement].some(
      (turn) => turn && logicalNonceOf(turn.clientNonce) === nonce,
    );
    return isRunning && !hasEnded;
  });
  const canAskAgain = unanswered !== null && !isAtWork;
  return (
    <TrayStack
      trays={trays.filter((tray) => !tray.isLifted || (canAskAgain && tray === trays.at(-1)))}
      onOpenBuyCredits={() => (openCredits ? openCredits('top-up') : openLink(BILLING_DASHBOARD_URL))}
      onOpenUsageSettings={() =>
        openSettings ? openSettings({ pane: 'usage', anchor: null }) : openLink(SPENDING_DASHBOARD_URL)
      }
      onEditBlockedMessage={focusPrompt}
      onTrayGone={focusPrompt}
      onAskAgain={canAskAgain ? () => onSend(promptOf(unanswered)) : undefined}
    />
  );
}

const promptOf = ({ content, richText, replyTo, replyQuote }: EntryOfKind<'message'>) => ({
  prompt: content,
  richText,
  ...replyTargetOf({ replyToId: replyTo, replyQuote }),
});
