import type { EntryOfKind } from '../../../../card-formats/transcriptEntry.ts';
import type { TranscriptCardRoute } from '../../../platform/navigation/catalog/transcriptCards.ts';
import { TranscriptRowFrame } from '../shell/TranscriptRowFrame.tsx';
import { CardBody, STANDALONE_ADJACENCY } from '../pieces/cardRoutes.tsx';
import { showEntry, useTranscriptInteractions } from '../pieces/TranscriptInteractions.tsx';
import { useRosterBot } from '../pieces/useRosterBot.ts';

export interface LabelerQuestionRowProps {
  card: TranscriptCardRoute;
  entry: EntryOfKind<'labeler-question'>;
  isGroupStart: boolean;
}

export function LabelerQuestionRow({ card, entry, isGroupStart }: LabelerQuestionRowProps) {
  const interactions = useTranscriptInteractions();
  const { agentId, isReadOnly } = interactions;
  const isGroup = useRosterBot(agentId)?.isGroup ?? false;
  const props = {
    entry,
    agentId,
    adjacency: STANDALONE_ADJACENCY,
    isInert: isReadOnly || isGroup,
    lineIndentPx: 12,
    onShowEntry: (entryId: string) => showEntry(interactions, entryId),
  };
  return (
    <TranscriptRowFrame
      className="tamb-labeler-question"
      frame={card.frame}
      isGroupStart={isGroupStart}
      collapsesWhenEmpty
      onClickCapture={() => interactions.holdEntry?.(entry.id, 'unless-pinned')}
    >
      <CardBody card={card} props={props} />
    </TranscriptRowFrame>
  );
}
