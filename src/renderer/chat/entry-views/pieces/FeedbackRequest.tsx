import type { MouseEvent } from 'react';
import type { EntryOfKind } from '../../../../card-formats/transcriptEntry.ts';
import { useAction } from '../../../client/actions/useAction.ts';
import { useClient } from '../../../client/useClient.tsx';
import { Button } from '../../../platform/ui-kit/buttons/Button.tsx';
import { KitSystemEventLabel } from '../../../platform/app-kit/text/systemEvent.tsx';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { TranscriptRowFrame } from '../shell/TranscriptRowFrame.tsx';
import type { CardViewProps } from './cardRoutes.tsx';
import { FeedbackEntryLine } from './FeedbackEntryLine.tsx';
import { text } from './messages.ts';
import { useTranscriptInteractions } from './TranscriptInteractions.tsx';

export function FeedbackRequest({ entry, agentId }: CardViewProps<EntryOfKind<'feedback'>>) {
  const say = useTranslate();
  const { source } = useClient();
  const { sessionId, isReadOnly } = useTranscriptInteractions();
  const vote = useAction((action: 'up' | 'down') =>
    source.voteFeedback({ agentId, entryId: entry.id, action, sessionId: sessionId || undefined }),
  );
  const buttonFor = (action: 'up' | 'down', label: string) => {
    const press = ({ currentTarget }: MouseEvent) => {
      currentTarget.closest<HTMLElement>('.tamb-row')?.focus({ preventScroll: true });
      vote.dispatch(action);
    };
    return (
      <Button size="xs" disabled={vote.isPending} onClick={press}>
        {label}
      </Button>
    );
  };
  return (
    <TranscriptRowFrame>
      <FeedbackEntryLine entry={entry} />
      {(entry.state ?? 'pending') === 'pending' && !isReadOnly && (
        <>
          {buttonFor('up', say(text.helpful))}
          {buttonFor('down', say(text.unhelpful))}
          {vote.failure !== null && (
            <KitSystemEventLabel role="alert">{say(text.answerFailed)}</KitSystemEventLabel>
          )}
        </>
      )}
    </TranscriptRowFrame>
  );
}
