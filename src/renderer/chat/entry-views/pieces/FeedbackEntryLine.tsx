import type { EntryOfKind } from '../../../../card-formats/transcriptEntry.ts';
import { KitSystemEventLabel } from '../../../platform/app-kit/text/systemEvent.tsx';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { text } from './messages.ts';

export function FeedbackEntryLine({
  entry: { type, state = 'pending' },
}: {
  entry: EntryOfKind<'feedback'>;
}) {
  const say = useTranslate();
  const question = type === 'meeting' ? text.meetingFeedbackQuestion : text.feedbackQuestion;
  return (
    <KitSystemEventLabel tone={type === 'meeting' ? 'secondary' : 'tertiary'}>
      {say(state === 'pending' ? question : text.feedbackThanks)}
    </KitSystemEventLabel>
  );
}
