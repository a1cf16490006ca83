import { useMemo } from 'react';
import type { EntryOfKind, TranscriptEntry } from '../../../../card-formats/transcriptEntry.ts';
import { createCell } from '../../../../foundation/resources/cell.ts';
import type { ReadState } from '../../../../foundation/resources/readState.ts';
import { AgentAvatar } from '../../../avatars/AgentAvatar.tsx';
import type { AvatarAgent } from '../../../avatars/avatarClient.ts';
import { useStoreRead } from '../../../client/reads/useStoreRead.ts';
import type { AgentRow } from '../../../client/roster/agentRow.ts';
import { useClient } from '../../../client/useClient.tsx';
import { KitSystemEventLabel } from '../../../platform/app-kit/text/systemEvent.tsx';
import { useStore } from '../../../platform/stores/useStoreSelector.ts';
import { useShownTranscript } from '../../references/shownTranscript.ts';
import { RunStatusIcon } from '../../transcript/runStatus.tsx';
import { useRosterBot } from '../pieces/useRosterBot.ts';
import { TranscriptRowFrame } from '../shell/TranscriptRowFrame.tsx';
import { text } from './messages.ts';
import './systemEvents.css';

export type AgentStep = EntryOfKind<'tool-call'>;

/** What a Bot did between two of its messages. */
export const AgentStepView = ({ agent, step }: { agent: AvatarAgent; step: AgentStep | null }) =>
  step && (
    <KitSystemEventLabel className="tamb-agent-step" title={step.name}>
      <AgentAvatar agent={agent} size="xs" />
      <bdi>{step.summary || step.name}</bdi>
      <RunStatusIcon
        status={step.status === 'completed' ? 'done' : (step.status ?? '')}
        unfinished="running"
      />
    </KitSystemEventLabel>
  );

const READ = { name: 'entry-step', copy: text.stepUnread };

export function EntryStepRow({ entry }: { entry: Pick<TranscriptEntry, 'id'> }) {
  const { roster } = useClient();
  const transcript = useShownTranscript();
  const agent = useRosterBot(transcript?.agentId);
  const { loadState, failure } = useStore(roster.snapshots);
  const read = useMemo(() => {
    const known: ReadState<AgentRow> = agent ? { status: 'ready', value: agent } : { status: 'empty' };
    if (agent || loadState === 'ready') return createCell(known);
    return createCell<ReadState<AgentRow>>(failure ? { status: 'failed', failure } : { status: 'loading' });
  }, [agent, loadState, failure]);
  const found = transcript?.resolveEntry(entry.id);
  const step = found?.kind === 'tool-call' ? found : null;
  return (
    <TranscriptRowFrame collapsesWhenEmpty>
      {useStoreRead(READ, read, roster.retry).row({
        value: (known) => <AgentStepView agent={known} step={step} />,
      })}
    </TranscriptRowFrame>
  );
}
