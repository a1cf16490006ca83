import { use, useEffect, useMemo } from 'react';
import type { SharedMemories } from '../../../contracts/host/botReview.ts';
import { useOrvoBotFiles } from '../../client/directory/useOrvoBotFiles.ts';
import { useExposedGate, useFeatureGate } from '../../client/experiments/featureGates.ts';
import { ReadGroup } from '../../client/reads/ReadGroup.tsx';
import { readRowsOrStatus, type ReadStatusRecord } from '../../client/reads/readRows.ts';
import { ReadGroupContext } from '../../client/reads/ReadStatusRows.tsx';
import type { ReadView } from '../../client/reads/readView.tsx';
import { useKeyedStoreRead } from '../../client/reads/useStoreRead.ts';
import type { AgentRow } from '../../client/roster/agentRow.ts';
import { botViewerCapabilitiesOf } from '../../client/roster/viewerCapabilities.ts';
import { useClient } from '../../client/useClient.tsx';
import { InfoPaneRow } from '../../platform/app-kit/info-pane/InfoPaneRow.tsx';
import { dateText } from '../../platform/messages/dateTexts.ts';
import { useTexts } from '../../platform/messages/useTranslate.ts';
import { fileMetaOf } from './files/fileMeta.ts';
import { KindIcon } from './files/fileRows.tsx';
import { ListSection } from './ListSection.tsx';
import { text } from './messages.ts';
import { RoutinesSection } from './routines/RoutinesSection.tsx';
import { ProfileSkills } from './skills/ProfileSkills.tsx';

const SHARED_MEMORIES = { name: 'bot-shared-memories', copy: text.memoriesFailed };
const OWN_MEMORIES = { name: 'bot-user-memories', copy: text.memoriesFailed };

type Fact = SharedMemories['learned'][number];

export const AnchoredRoutines = ({ agent }: { agent: AgentRow }) => (
  <div data-anchor="routines">
    <RoutinesSection agent={agent} />
  </div>
);

interface ProfileProps {
  agent: AgentRow;
  /** The knowledge view stands above, with skills and files of its own. */
  hasKnowledge: boolean;
}

/** What a Bot knows, for reading only. */
export const ProfileSections = (props: ProfileProps) =>
  useExposedGate('orvo_bot_profile_tabs') && <Stack {...props} />;

function Stack({ agent, hasKnowledge }: ProfileProps) {
  const { say, locale } = useTexts();
  const { botReview, orvoBotMemories } = useClient();
  const hasFiles = !(useFeatureGate('orvo_bot_pre_share_disclosure') && hasKnowledge);
  const { canSeeSharedMemories } = botViewerCapabilitiesOf(agent);

  const sharedStore = useMemo(
    () => ({ snapshotsFor: botReview.memoriesFor, refresh: botReview.refreshMemories }),
    [botReview],
  );
  const ownStore = useMemo(
    () => ({ snapshotsFor: orvoBotMemories.userBotMemoriesFor, refresh: orvoBotMemories.refresh }),
    [orvoBotMemories],
  );
  useEffect(
    () => [sharedStore, ownStore].forEach((store) => store.refresh(agent.id)),
    [sharedStore, ownStore, agent.id],
  );
  const context = useKeyedStoreRead(SHARED_MEMORIES, agent.id, sharedStore);
  const rules = context.map(({ learned }) => learned);
  const memories = useKeyedStoreRead(OWN_MEMORIES, agent.id, ownStore);
  const files = useOrvoBotFiles(hasFiles ? agent.id : null).map((listing) => listing.files);

  const factRow = ({ factId, text: title, learnedAtMs }: Fact) => (
    <InfoPaneRow
      key={factId}
      leadSlot="none"
      wrap="title-and-meta"
      title={title}
      meta={learnedAtMs > 0 && dateText(learnedAtMs, 'date', locale)}
    />
  );
  return (
    <ReadGroup
      name="bot-profile"
      copy={text.profileFailed}
      sections={[statusOf(files), statusOf(rules), statusOf(memories)]}
    >
      <div className="tamb-manage__profile" data-follows-knowledge={hasKnowledge || undefined}>
        <GroupStatus />
        {!hasKnowledge && <ProfileSkills agentId={agent.id} context={context} />}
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
        {canSeeSharedMemories && (
          <ListSection
            heading={say(text.learnedRules)}
            read={rules}
            emptyText={say(text.noLearnedRules)}
            renderRow={factRow}
          />
        )}
        <AnchoredRoutines agent={agent} />
        <ListSection
          heading={say(text.peopleMemories)}
          read={memories}
          emptyText={say(text.noPeopleMemories)}
          renderRow={factRow}
        />
      </div>
    </ReadGroup>
  );
}

const GroupStatus = () => use(ReadGroupContext).status;

const statusOf = <Item,>(read: ReadView<readonly Item[]>): readonly ReadStatusRecord[] =>
  readRowsOrStatus<never>(read.map(() => []));
