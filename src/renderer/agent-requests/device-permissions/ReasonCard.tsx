import type { SendMessageEntry } from '../../../card-formats/transcriptEntry.ts';
import { RequestCard } from '../../chat/answers/RequestCard.tsx';
import { RequestEntry } from '../../chat/answers/RequestEntry.tsx';
import { WholeText } from '../../chat/answers/WholeText.tsx';
import type { CardViewProps } from '../../chat/entry-views/pieces/cardRoutes.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { DeviceToolPermissionEntry } from './DeviceToolPermissionEntry.tsx';
import { text } from './messages.ts';

/** A request that names no permission, only why the Bot wants one. The user answers it in words. */
export function ReasonCard(props: CardViewProps<SendMessageEntry>) {
  const say = useTranslate();
  const { reason, permission } = props.entry.message;
  if (permission !== undefined || typeof reason !== 'string') return <DeviceToolPermissionEntry {...props} />;
  return (
    <RequestEntry entry={props.entry} variant="question">
      <RequestCard icon="shield-check" title={say(text.reasonTitle)} isWaiting={false}>
        <WholeText form="prose">{reason}</WholeText>
      </RequestCard>
    </RequestEntry>
  );
}
