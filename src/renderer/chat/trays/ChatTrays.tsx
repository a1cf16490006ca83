import {
  BILLING_DASHBOARD_URL,
  SPENDING_DASHBOARD_URL,
} from '../../../foundation/model/accounts/usageAction.ts';
import { shownValue } from '../../../foundation/resources/readState.ts';
import { useLinkOpener } from '../../client/links/linkOpener.ts';
import { useClient } from '../../client/useClient.tsx';
import { useTexts } from '../../platform/messages/useTranslate.ts';
import { useStore, useStoreSelector } from '../../platform/stores/useStoreSelector.ts';
import { entryTimestampOf } from '../rows/entryTraits.ts';
import { appendToRead } from './appendToRead.ts';
import { isUserMessage } from './blockedMessageText.ts';
import type { Tray } from './tray.ts';
import { TrayStack } from './TrayStack.tsx';
import { trayFromTurnFailure } from './turnFailureTray.ts';

export interface ChatTraysProps {
  agentId: string;
  sessionId: string;
  onSend: (prompt: { prompt: string; richText?: string }) => void;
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
  const { transcript, roster } = useClient();
  const isRunning = useStoreSelector(
    roster.snapshots,
    ({ agentsById }) => agentsById.get(agentId)?.isRunning,
  );
  const unanswered = useStoreSelector(transcript.snapshotsFor(agentId, { sessionId }), ({ entries }) => {
    const last = entries.at(-1);
    // One without a sequence hasn't arrived yet, so it isn't the one that failed.
    return isUserMessage(last) && last.seq !== undefined
      ? { prompt: last.content, richText: last.richText }
      : null;
  });
  return (
    <TrayStack
      trays={trays}
      // LATER(billing): the app's own dialog. LATER(usage): the usage settings.
      onOpenBuyCredits={() => openLink(BILLING_DASHBOARD_URL)}
      onOpenUsageSettings={() => openLink(SPENDING_DASHBOARD_URL)}
      onEditBlockedMessage={focusPrompt}
      onTrayGone={focusPrompt}
      onAskAgain={unanswered && !isRunning ? () => onSend(unanswered) : undefined}
    />
  );
}

/** By a later answer. What couldn't be delivered to a channel stays undelivered. */
const isOvertaken = ({ createdAt, errorKind }: Tray, answeredAtMs: number) =>
  createdAt < answeredAtMs && !errorKind?.startsWith('channel_');

function useChatTrays(agentId: string, sessionId: string): readonly Tray[] {
  const texts = useTexts();
  const { trays, roster, transcript } = useClient();
  const answeredAtMs = useStoreSelector(transcript.snapshotsFor(agentId, { sessionId }), ({ entries }) => {
    const answer = entries.findLast(({ kind }) => kind === 'send-message');
    return (answer && entryTimestampOf(answer)) ?? 0;
  });
  const chat = useStoreSelector(roster.snapshots, ({ agentsById }) => {
    const row = agentsById.get(agentId);
    return { isTeammateBot: row?.viewerIsOwner === false, canStartFresh: row?.isGroup === false, sessionId };
  });
  const ofTurns = useStore(trays.turnFailures)
    .filter((failure) => failure.agentId === agentId && failure.sessionId === sessionId)
    .map((failure) => trayFromTurnFailure(texts, failure, chat));
  const all = shownValue(appendToRead<Tray>(useStore(trays.snapshots), ofTurns)) ?? [];
  return all.filter((tray) => tray.agentId === agentId && !isOvertaken(tray, answeredAtMs));
}
