import type { SendMessageEntry } from '../../../../card-formats/transcriptEntry.ts';
import { useAction } from '../../../client/actions/useAction.ts';
import { widgetOf } from '../../../client/entries/widgetState.ts';
import { useClient } from '../../../client/useClient.tsx';
import { KitButton } from '../../../platform/app-kit/buttons/buttons.tsx';
import { KitText } from '../../../platform/app-kit/text/KitText.tsx';
import { writeClipboard } from '../../../platform/clipboard/writeClipboard.ts';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { entryTimestampOf } from '../../rows/entryTraits.ts';
import { MessageProse } from '../body/MessageProse.tsx';
import { EntryRowShell } from '../shell/EntryRowShell.tsx';
import { RowContent } from '../shell/RowContent.tsx';
import { text } from './messages.ts';
import { offeredAnswersOf, questionTextOf } from './questionFacts.ts';
import './questionRow.css';
import { useTranscriptInteractions } from './TranscriptInteractions.tsx';

/** A question of the Bot, with answers to choose from until one was given. */
// LATER(questions): the card `send-message/widget` takes over from this.
export function QuestionRow({ entry, isStale }: { entry: SendMessageEntry; isStale: boolean }) {
  const say = useTranslate();
  const { source } = useClient();
  const { agentId, sessionId, isReadOnly } = useTranscriptInteractions();
  const answer = useAction((value: string) =>
    source.respondToWidget({ agentId, entryId: entry.id, value, sessionId: sessionId || undefined }),
  );
  const prompt = widgetOf(entry)?.prompt ?? '';
  const options = offeredAnswersOf(entry);
  return (
    <EntryRowShell entry={entry} onCopy={() => writeClipboard(prompt)}>
      <RowContent timestampMs={entryTimestampOf(entry)}>
        <MessageProse content={questionTextOf(entry)} />
        {options.length > 0 && (
          <div className="tamb-question__options" role="group" aria-label={prompt}>
            {options.map(({ value, label }) => (
              <KitButton
                key={value}
                disabled={answer.isPending || isStale || isReadOnly}
                onClick={() => answer.dispatch(value)}
              >
                {label}
              </KitButton>
            ))}
            {answer.failure !== null && (
              <KitText role="alert" level="label" color="secondary" style={{ alignSelf: 'center' }}>
                {say(text.answerFailed)}
              </KitText>
            )}
          </div>
        )}
      </RowContent>
    </EntryRowShell>
  );
}
