import { type FocusEvent, useState } from 'react';
import { agentIdFromLink } from '../../../foundation/model/links/agentIdFromLink.ts';
import { AgentAvatar } from '../../avatars/AgentAvatar.tsx';
import { PeopleCountBadge, SidebarMembershipButton } from '../../bots/members/sidebarButtons.tsx';
import { useFeatureGate } from '../../client/experiments/featureGates.ts';
import { ReadStatus } from '../../client/reads/ReadStatus.tsx';
import type { AgentRow } from '../../client/roster/agentRow.ts';
import { useAgentLabel } from '../../client/selection/useAgentLabel.ts';
import { useClient } from '../../client/useClient.tsx';
import { KitNotice } from '../../platform/app-kit/banner/KitNotice.tsx';
import { InfoPaneRow } from '../../platform/app-kit/info-pane/InfoPaneRow.tsx';
import { InfoPaneCardList } from '../../platform/app-kit/info-pane/sections.tsx';
import { KitText } from '../../platform/app-kit/text/KitText.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { useStore, useStoreSelector } from '../../platform/stores/useStoreSelector.ts';
import { Button } from '../../platform/ui-kit/buttons/Button.tsx';
import { KitSearchInput } from '../../platform/app-kit/fields/KitSearchInput.tsx';
import { SetupBody, SetupDialog, SetupHeader } from '../setup/dialogShell.tsx';
import './browse.css';
import { text } from './messages.ts';
import {
  isInSidebar,
  isSharedInTeam,
  type SharedBotsSection,
  sharedBotSectionsOf,
  teamBotMatchesQuery,
} from './sharedBots.ts';
import { TeamBotPage } from './TeamBotPage.tsx';
import { useSidebarMembership } from './useSidebarMembership.ts';

/** What a team's Bots say of themselves to those who don't use them yet. */
const publicDescriptionOf = ({ publicDescription }: AgentRow) => publicDescription ?? '';

/** All the Bots that the team shares, each with a page of its own. */
export function SharedBotsBrowseDialog({ onClose }: { onClose(): void }) {
  const [query, setQuery] = useState('');
  const [previewedId, setPreviewedId] = useState<string | null>(null);
  const { agentsById } = useStore(useClient().roster.snapshots);
  const previewed = agentsById.get(previewedId ?? '');
  return (
    <SetupDialog onClose={onClose}>
      {previewed ? (
        <TeamBotPage
          key={previewed.id}
          agent={previewed}
          onBack={() => setPreviewedId(null)}
          onOpened={onClose}
        />
      ) : (
        <SharedBotsBrowseBody query={query} onType={setQuery} onOpenAgent={setPreviewedId} />
      )}
    </SetupDialog>
  );
}

interface BrowseBodyProps {
  query: string;
  onType(query: string): void;
  onOpenAgent(agentId: string): void;
}

function SharedBotsBrowseBody({ query, onType, onOpenAgent }: BrowseBodyProps) {
  const say = useTranslate();
  const { agents } = useStore(useClient().roster.snapshots);
  const hasPages = useFeatureGate('orvo_bot_team_bot_page');
  const [pickedId, setPickedId] = useState<string | null>(null);
  const descriptionOf = hasPages ? publicDescriptionOf : ({ description }: AgentRow) => description;
  const linkedId = agentIdFromLink(query.trim());
  const sections = sharedBotSectionsOf({
    bots: agents.rows.filter(isSharedInTeam),
    matches: (bot) =>
      linkedId === null
        ? teamBotMatchesQuery(bot, query, ({ name }) => name, descriptionOf)
        : bot.id === linkedId,
    isAdded: isInSidebar,
    isFiltered: query.trim() !== '',
  });
  // Only the selected row has its buttons, and one row is always selected.
  const shown = sections.flatMap(({ bots }) => bots);
  const selected = shown.find(({ id }) => id === pickedId) ?? shown[0];
  const selectFocused = ({ target }: FocusEvent) => {
    const row = target.closest<HTMLElement>('[data-info-row]')?.dataset['infoRow'];
    if (row) setPickedId(row);
  };
  return (
    <>
      <SetupHeader title={say(text.title)} description={say(text.lead)} />
      <SetupBody>
        <KitSearchInput label={say(text.search)} query={query} onQueryChange={onType} />
        <div role="presentation" onFocus={selectFocused}>
          {sections.map(({ id, bots }) => (
            <div key={id} className="tamb-shared-bots__section">
              <SectionLabel id={id} isAlone={sections.length === 1} />
              <InfoPaneCardList>
                {bots.map((bot) => (
                  <SharedBotRow
                    key={bot.id}
                    agent={bot}
                    detail={descriptionOf(bot).trim()}
                    isSelected={bot === selected}
                    onSelect={() => setPickedId(bot.id)}
                    onOpen={() => onOpenAgent(bot.id)}
                  />
                ))}
              </InfoPaneCardList>
            </div>
          ))}
        </div>
        {sections.length === 0 && <NoSharedBots isFiltered={query.trim() !== ''} />}
      </SetupBody>
    </>
  );
}

/** Where there is one list, it needs no name. */
const SectionLabel = ({ id, isAlone }: { id: SharedBotsSection['id']; isAlone: boolean }) => {
  const say = useTranslate();
  if (id === 'results' || isAlone) return null;
  return (
    <KitText as="p" level="label" color="tertiary" aria-hidden>
      {say(text[id])}
    </KitText>
  );
};

interface SharedBotRowProps {
  agent: AgentRow;
  detail: string;
  isSelected: boolean;
  onSelect(): void;
  onOpen(): void;
}

function SharedBotRow({ agent, detail, isSelected, onSelect, onOpen }: SharedBotRowProps) {
  const { name } = useAgentLabel(agent);
  const { add, remove } = useSidebarMembership(agent.id);
  const { addedUserCount = 0 } = agent;
  return (
    <InfoPaneRow
      lead={<AgentAvatar agent={agent} size="md" />}
      title={name}
      meta={detail}
      paneKey={agent.id}
      onHoverChange={(isHovered) => isHovered && onSelect()}
      onOpen={onOpen}
      trailing={
        isSelected && (
          <>
            {addedUserCount > 0 && <PeopleCountBadge count={addedUserCount} />}
            <SidebarMembershipButton
              place="row"
              agent={agent}
              isAdded={isInSidebar(agent)}
              onAdd={add}
              onRemove={remove}
            />
          </>
        )
      }
    />
  );
}

function NoSharedBots({ isFiltered }: { isFiltered: boolean }) {
  const say = useTranslate();
  const { roster } = useClient();
  const loadState = useStoreSelector(roster.snapshots, ({ teamAgentsLoadState }) => teamAgentsLoadState);
  if (loadState === 'loading')
    return <ReadStatus read="team-bots" size="panel" state="loading" reservesRetry={false} />;
  if (loadState === 'failed')
    return (
      <KitNotice
        role="alert"
        sentiment="danger"
        title={say(text.failed)}
        actions={<Button onClick={roster.retry}>{say(text.tryAgain)}</Button>}
      />
    );
  return (
    <div role="status" className="tamb-shared-bots__empty">
      <svg viewBox="0 0 40 40" width={40} height={40} aria-hidden>
        <path d="M20 5v5M9 12h22a4 4 0 0 1 4 4v12a4 4 0 0 1-4 4H9a4 4 0 0 1-4-4V16a4 4 0 0 1 4-4ZM15 19v4M25 19v4" />
      </svg>
      <KitText as="p" weight="medium">
        {say(isFiltered ? text.noMatch : text.nothing)}
      </KitText>
      <KitText as="p" level="body2" color="tertiary">
        {say(isFiltered ? text.noMatchHint : text.nothingHint)}
      </KitText>
    </div>
  );
}
