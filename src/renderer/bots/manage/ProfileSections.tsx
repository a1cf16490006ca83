import { use } from 'react';
import { useOwnBotMemories, useSharedBotMemories } from '../../client/directory/useBotMemories.ts';
import { useOrvoBotFiles } from '../../client/directory/useOrvoBotFiles.ts';
import { useExposedGate, useFeatureGate } from '../../client/experiments/featureGates.ts';
import { ReadGroup } from '../../client/reads/ReadGroup.tsx';
import { readRowsOrStatus, type ReadStatusRecord } from '../../client/reads/readRows.ts';
import { ReadGroupContext } from '../../client/reads/ReadStatusRows.tsx';
import type { ReadView } from '../../client/reads/readView.tsx';
import type { AgentRow } from '../../client/roster/agentRow.ts';
import { botViewerCapabilitiesOf } from '../../client/roster/viewerCapabilities.ts';
import { InfoPaneRow } from '../../platform/app-kit/info-pane/InfoPaneRow.tsx';
import { useTexts } from '../../platform/messages/useTranslate.ts';
import { fileMetaOf } from './files/fileMeta.ts';
import { KindIcon } from './files/fileRows.tsx';
import { ListSection } from './ListSection.tsx';
import { LearnedRules, OwnMemories } from './memories/MemoryLists.tsx';
import { text } from './messages.ts';
import { RoutinesSection } from './routines/RoutinesSection.tsx';
import { ProfileSkills } from './skills/ProfileSkills.tsx';

export const AnchoredRoutines = ({ agent }: { agent: AgentRow }) => (
  <div data-anchor="routines">
    <RoutinesSection agent={agent} />
  </div>
);

interface ProfileProps {
  agent: AgentRow;
  /** Whether the knowledge view is shown above, with its own skills and files. */
  hasKnowledge: boolean;
}

/** What a Bot knows, read-only. */
export const ProfileSections = (props: ProfileProps) =>
  useExposedGate('orvo_bot_profile_tabs') && <Stack {...props} />;

function Stack({ agent, hasKnowledge }: ProfileProps) {
  const { say, locale } = useTexts();
  const hasFiles = !(useFeatureGate('orvo_bot_pre_share_disclosure') && hasKnowledge);
  const { canSeeSharedMemories } = botViewerCapabilitiesOf(agent);

  const rules = useSharedBotMemories(agent.id).map(({ learned }) => learned);
  const memories = useOwnBotMemories(agent.id);
  const files = useOrvoBotFiles(hasFiles ? agent.id : null).map((listing) => listing.files);

  return (
    <ReadGroup
      name="bot-profile"
      copy={text.profileFailed}
      sections={[statusOf(files), statusOf(rules), statusOf(memories)]}
    >
      <div className="tamb-manage__profile" data-follows-knowledge={hasKnowledge || undefined}>
        <GroupStatus />
        {!hasKnowledge && <ProfileSkills agentId={agent.id} />}
        {hasFiles && (
          <ListSection
            heading={say(text.files)}
            read={files}
            emptyText={say(text.noFiles)}
            renderRow={(file) => (
              <InfoPaneRow
                key={file.path}
                lead={<KindIcon name={file.name} />}
                title={file.name}
                meta={fileMetaOf(file, locale)}
              />
            )}
          />
        )}
        {canSeeSharedMemories && <LearnedRules read={rules} />}
        <AnchoredRoutines agent={agent} />
        <OwnMemories read={memories} />
      </div>
    </ReadGroup>
  );
}

const GroupStatus = () => use(ReadGroupContext).status;

const statusOf = <Item,>(read: ReadView<readonly Item[]>): readonly ReadStatusRecord[] =>
  readRowsOrStatus<never>(read.map(() => []));
