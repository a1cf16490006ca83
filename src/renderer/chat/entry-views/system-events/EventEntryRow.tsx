import type { ReactNode } from 'react';
import type { EntryOfKind } from '../../../../card-formats/transcriptEntry.ts';
import { useAuthState } from '../../../client/account/useAuth.ts';
import { useTexts } from '../../../platform/messages/useTranslate.ts';
import type { TranscriptCardRoute } from '../../../platform/navigation/catalog/transcriptCards.ts';
import { TranscriptRowFrame } from '../shell/TranscriptRowFrame.tsx';
import { CardBody, type CardViewProps, STANDALONE_ADJACENCY } from '../pieces/cardRoutes.tsx';
import { useTranscriptInteractions } from '../pieces/TranscriptInteractions.tsx';
import { EventLabel } from './EventLabel.tsx';
import { systemEventTextOf } from './systemEventText.ts';

export interface EventViewProps extends CardViewProps<EntryOfKind<'event'>> {
  description: string;
  /** For a view that has nothing better to show. */
  fallback: ReactNode;
}

export interface EventEntryRowProps {
  /** The event's card. Without one, the event is told in words. */
  card: TranscriptCardRoute | undefined;
  entry: EntryOfKind<'event'>;
  isGroupStart: boolean;
}

export function EventEntryRow({ card, entry, isGroupStart }: EventEntryRowProps) {
  const texts = useTexts();
  const { status } = useAuthState();
  const { agentId } = useTranscriptInteractions();
  const { event } = entry;
  const isStaff = status.kind === 'logged-in' && status.isVeltamordUser;
  if (event.type === 'dev-event' && !isStaff) return null;

  const description = systemEventTextOf(texts, event);
  const fallback = card?.frame === 'message' ? null : <EventLabel description={description} />;
  const props: EventViewProps = {
    entry,
    agentId,
    description,
    fallback,
    adjacency: STANDALONE_ADJACENCY,
  };
  return (
    <TranscriptRowFrame
      className="tamb-event"
      frame={card?.frame}
      isGroupStart={isGroupStart}
      collapsesWhenEmpty
    >
      {card ? <CardBody card={card} props={props} placeholder={fallback} /> : fallback}
    </TranscriptRowFrame>
  );
}
