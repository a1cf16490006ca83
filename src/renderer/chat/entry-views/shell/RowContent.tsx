import type { EntryOfKind, TranscriptEntry } from '../../../../card-formats/transcriptEntry.ts';
import { useAction } from '../../../client/actions/useAction.ts';
import { useClient } from '../../../client/useClient.tsx';
import { KitText } from '../../../platform/app-kit/text/KitText.tsx';
import { MessageProse } from '../body/MessageProse.tsx';
import { QuestionRow } from '../pieces/QuestionRow.tsx';
import { UnknownMessageCard } from '../pieces/UnknownMessageCard.tsx';

/** What a row of the conversation says. */
export function RowContent({ agentId, entry }: { agentId: string; entry: TranscriptEntry }) {
  switch (entry.kind) {
    case 'message':
      return <MessageProse content={entry.content} isStreaming={entry.isStreaming} />;
    case 'send-message':
      return <SentMessage agentId={agentId} entry={entry} />;
    case 'notice':
      return (
        <KitText as="p" level="label" color="tertiary">
          {entry.text}
        </KitText>
      );
    default:
      return <UnknownMessageCard />;
  }
}

function SentMessage({ agentId, entry }: { agentId: string; entry: EntryOfKind<'send-message'> }) {
  const { source } = useClient();
  const answer = useAction((value: string) => source.respondToWidget({ agentId, entryId: entry.id, value }));
  const { type, content } = entry.message;
  const words = typeof content === 'string' ? content : undefined;
  if (type === 'text') return <MessageProse content={words ?? ''} isStreaming={entry.streaming} />;
  if (type !== 'widget') return <UnknownMessageCard content={words} />;
  return <QuestionRow entry={entry} onAnswer={answer.dispatch} isAnswering={answer.isPending} />;
}
