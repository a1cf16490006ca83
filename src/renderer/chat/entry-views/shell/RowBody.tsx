import type { EntryOfKind } from '../../../../card-formats/transcriptEntry.ts';
import { unreachable } from '../../../../foundation/errors/unreachable.ts';
import { lazyModule } from '../../../platform/lazyModule.tsx';
import { CloudAgentLaunchGroup } from '../../cloud-agents/CloudAgentLaunchGroup.tsx';
import { isFirstRowOfEntry, type RowAdjacency } from '../../rows/adjacency.ts';
import { promptLineOf } from '../../rows/classifyCards.ts';
import type { TranscriptRow } from '../../rows/transcriptRow.ts';
import { MessageRow, WidgetMessageRow } from '../body/MessageRow.tsx';
import { carriesTeamBotNote, TeamBotNote } from '../body/TeamBotNote.tsx';
import { AttachmentGroupFrame, StandaloneAttachmentRow } from '../pieces/Attachments.tsx';
import { CardBody, type CardViewProps, useCardRoute } from '../pieces/cardRoutes.tsx';
import { EventEntryRow } from '../system-events/EventEntryRow.tsx';
import { LabelerQuestionRow } from '../labeler/LabelerQuestionRow.tsx';
import { useTranscriptInteractions } from '../pieces/TranscriptInteractions.tsx';
import { UnclaimedMessageRow, UnknownKindRow } from '../pieces/UnknownMessageCard.tsx';
import { AgentCommGroupRow } from '../system-events/AgentCommGroupRow.tsx';
import { RoutineEventRows } from '../system-events/RoutineEventRows.tsx';

const BoxHandoffRow = lazyModule(() => import('../pieces/BoxHandoffRow.tsx')).component(
  (module) => module.BoxHandoffRow,
);

export type ContentRow = Exclude<TranscriptRow, { kind: 'timestamp' | 'unread-divider' }>;

interface Placement {
  role: 'user' | null;
  adjacency: RowAdjacency;
  isStale: boolean;
}

/** Picks the view for a row's kind. */
export function RowBody({ row, ...placement }: Placement & { row: ContentRow }) {
  switch (row.kind) {
    case 'entry': {
      const { entry } = row;
      if (row.oneLineState === 'prompt' && entry.kind === 'send-message')
        return <WidgetMessageRow entry={entry} />;
      const body = <EntryBody entry={entry} stack={row.autoReviewStack ?? row.draftStack} {...placement} />;
      return carriesTeamBotNote(entry) ? <TeamBotNote>{body}</TeamBotNote> : body;
    }
    case 'widget-prompt':
      return <MessageRow entry={row.entry} part={promptLineOf(row.entry) ?? ''} isEntryEnd={false} />;
    case 'text-run':
      return (
        <MessageRow
          entry={row.entry}
          part={row.run.text}
          isTable={row.run.kind === 'table'}
          page={row.run.kind === 'page' ? row.run.page : undefined}
          isStale={placement.isStale}
          isEntryStart={isFirstRowOfEntry(row)}
          isEntryEnd={row.run.isLast}
        />
      );
    case 'attachment-group':
      return <AttachmentGroupFrame entries={row.entries} role={placement.role} />;
    case 'agent-comm-group':
      return <AgentCommGroupRow summary={row.summary} entries={row.entries} />;
    case 'routine-event-group':
      return <RoutineEventRows outcomes={row.outcomes} />;
    case 'cloud-agent-group':
      return <CloudAgentLaunchGroup entries={row.entries} />;
    default:
      return unreachable(row);
  }
}

function EntryBody({
  entry,
  stack,
  role,
  adjacency,
  isStale,
}: Placement & Pick<CardViewProps, 'entry' | 'stack'>) {
  const { agentId } = useTranscriptInteractions();
  const card = useCardRoute(entry);
  const { isGroupStart } = adjacency;
  if (entry.kind === 'message') return <MessageRow entry={entry} role={role} />;
  if (entry.kind === 'send-message' && entry.boxRequestId && agentId)
    return <BoxHandoffRow agentId={agentId} entry={entry} />;
  if (entry.kind === 'event') return <EventEntryRow {...{ card, entry, isGroupStart }} />;
  if (card && entry.kind === 'labeler-question')
    return <LabelerQuestionRow {...{ card, entry, isGroupStart }} />;
  if (card) return <CardBody card={card} props={{ entry, stack, agentId, adjacency, isStale }} />;
  if (entry.kind === 'user-attachment') return <StandaloneAttachmentRow entry={entry} role={role} />;
  return entry.kind === 'send-message' ? <SentMessage entry={entry} /> : <UnknownKindRow entry={entry} />;
}

function SentMessage({ entry }: { entry: EntryOfKind<'send-message'> }) {
  switch (entry.message.type) {
    case 'text':
      return <MessageRow entry={entry} />;
    case 'attachment':
      return <StandaloneAttachmentRow entry={entry} role={null} />;
    default:
      return <UnclaimedMessageRow entry={entry} />;
  }
}
