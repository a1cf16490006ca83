import { useClient } from '../../client/useClient.tsx';
import type { AgentRow } from '../../client/roster/agentRow.ts';
import { KitNotice } from '../../platform/app-kit/banner/KitNotice.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { useStore } from '../../platform/stores/useStoreSelector.ts';
import { ComposerContainer } from '../composer/ComposerContainer.tsx';
import { useSendActions } from '../composer/useSendActions.ts';
import { ScrollToBottomButton } from '../entry-views/unread/ScrollToBottomButton.tsx';
import { text } from '../messages.ts';
import { TranscriptPlane } from '../plane/TranscriptPlane.tsx';
import { useFollowEnd } from '../plane/useFollowEnd.ts';
import { ChatHeader } from './ChatHeader.tsx';
import { ChatInputDock } from './ChatInputDock.tsx';
import './chatScreen.css';
import { ConnectionNotice } from './ConnectionNotice.tsx';
import { EmptyChat } from './EmptyChat.tsx';
import { TranscriptLoading, TranscriptUnread } from './TranscriptPlaceholder.tsx';
import { TurnFailureNotice } from './TurnFailureNotice.tsx';
import { useTurnAnnouncements } from './useTurnAnnouncements.ts';
import { WorkingRow } from './WorkingRow.tsx';

/** The conversation with one Bot. */
export function ChatScreen({ agent }: { agent: AgentRow }) {
  const say = useTranslate();
  const { transcript, selection } = useClient();
  const snapshot = useStore(transcript.snapshotsFor(agent.id));
  const { entries, sendStates, read } = snapshot;
  const end = useFollowEnd();
  const { sendPrompt, rowActions, isRefused, clearRefusal } = useSendActions(agent.id);
  useTurnAnnouncements(agent, snapshot);

  const send = (prompt: string, draftId?: string) => {
    end.scrollToEnd();
    sendPrompt(prompt, draftId);
  };
  const isBusy = agent.isRunning && agent.awaitingUserResponse === null;
  const last = entries.at(-1);
  const isAnswerGrowing =
    last?.kind === 'send-message' && last.streaming === true && last.message.content !== '';
  return (
    <main className="tamb-chat" aria-label={agent.name}>
      <ChatHeader agent={agent} />
      <TranscriptPlane
        agentId={agent.id}
        agentName={agent.name}
        entries={entries}
        sendStates={sendStates}
        sendActions={rowActions}
        attach={end.attach}
        empty={
          read.status === 'loading' ? (
            <TranscriptLoading />
          ) : read.status === 'failed' ? (
            <TranscriptUnread name={agent.name} onRetry={() => selection.select(agent.id)} />
          ) : (
            <EmptyChat agent={agent} />
          )
        }
        footer={isBusy && !isAnswerGrowing && <WorkingRow name={agent.name} />}
      />
      <ChatInputDock>
        <ScrollToBottomButton isShown={!end.isAtEnd} onJump={end.scrollToEnd} />
        <TurnFailureNotice agent={agent} entries={entries} onAskAgain={send} />
        <ConnectionNotice />
        {isRefused && (
          <KitNotice
            sentiment="danger"
            role="alert"
            title={say(text.refused, { name: agent.name })}
            body={say(text.refusedDetail)}
            dismiss={{ kind: 'close', label: say(text.close) }}
            onDismiss={clearRefusal}
          />
        )}
        <ComposerContainer agentId={agent.id} agentName={agent.name} onSend={send} />
      </ChatInputDock>
    </main>
  );
}
