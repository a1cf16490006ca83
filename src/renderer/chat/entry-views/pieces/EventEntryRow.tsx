import type { ReactNode } from 'react';
import type { EntryOfKind } from '../../../../card-formats/transcriptEntry.ts';
import { useAuthState } from '../../../client/account/useAuth.ts';
import { useTexts } from '../../../platform/messages/useTranslate.ts';
import type { TranscriptCardRoute } from '../../../platform/navigation/catalog/transcriptCards.ts';
import { TranscriptRowFrame } from '../shell/TranscriptRowFrame.tsx';
import { EventLabel } from '../system-events/EventLabel.tsx';
import { useRoutineOpener } from '../system-events/RoutineEventRows.tsx';
import { routineVerbOf, systemEventTextOf } from '../system-events/systemEventText.ts';
import { CardBody, type CardViewProps, STANDALONE_ADJACENCY } from './cardRoutes.tsx';
import './pieces.css';
import { useTranscriptInteractions } from './TranscriptInteractions.tsx';

export interface EventViewProps extends CardViewProps<EntryOfKind<'event'>> {
  description: string;
  /** For a view that has nothing better to show. */
  fallback: ReactNode;
  actionVerb: string | null;
  onOpenAutomations: (() => void) | null;
}

export interface EventEntryRowProps {
  /** Without one, the event is told in words. */
  card: TranscriptCardRoute | undefined;
  entry: EntryOfKind<'event'>;
  isGroupStart: boolean;
}

// LATER(team-bots): the event status view, as the card of `team-shared`, whose status follows its slots and the Bot's run.
export function EventEntryRow({ card, entry, isGroupStart }: EventEntryRowProps) {
  const texts = useTexts();
  const { status } = useAuthState();
  const { agentId } = useTranscriptInteractions();
  const openRoutine = useRoutineOpener();
  const { event } = entry;
  const isStaff = status.kind === 'logged-in' && status.isVeltamordUser;
  if (event.type === 'dev-event' && !isStaff) return null;

  const description = systemEventTextOf(texts, event);
  const fallback = card?.frame === 'message' ? null : <EventLabel description={description} />;
  const isRoutine = event.type === 'automation-changed';
  const props: EventViewProps = {
    entry,
    agentId,
    description,
    fallback,
    adjacency: STANDALONE_ADJACENCY,
    actionVerb: isRoutine ? routineVerbOf(texts, event.action) : null,
    onOpenAutomations: isRoutine && openRoutine ? () => openRoutine(String(event.automationId)) : null,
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
