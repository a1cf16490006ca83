import { type ReactNode, useId } from 'react';
import { skillTitleOf } from '../../../foundation/model/bots/skillNames.ts';
import { AgentAvatar } from '../../avatars/AgentAvatar.tsx';
import { SidebarMembershipButton } from '../../bots/members/sidebarButtons.tsx';
import { shownValueOf } from '../../client/reads/readView.tsx';
import type { AgentRow } from '../../client/roster/agentRow.ts';
import { useAgentLabel } from '../../client/selection/useAgentLabel.ts';
import { useTeamBotAccess } from '../../client/sharing/useTeamBotAccess.ts';
import { useClient } from '../../client/useClient.tsx';
import { PluginTile } from '../../connectors/custom-server/teamBotParts.tsx';
import { KitDialogAction } from '../../platform/app-kit/dialog/actions.tsx';
import { InfoPaneEmptyCopy } from '../../platform/app-kit/info-pane/emptyStates.tsx';
import { InfoPaneRow } from '../../platform/app-kit/info-pane/InfoPaneRow.tsx';
import { InfoPaneCardList } from '../../platform/app-kit/info-pane/sections.tsx';
import { ExpandableText } from '../../platform/app-kit/text/ExpandableText.tsx';
import { KitText } from '../../platform/app-kit/text/KitText.tsx';
import { useTexts } from '../../platform/messages/useTranslate.ts';
import { Icon } from '../../platform/ui-kit/icon/Icon.tsx';
import { withoutFiles } from '../../client/skills/fileSkills.ts';
import { text as contentsText } from '../contents/messages.ts';
import { ShareCardText } from '../contents/ShareCardText.tsx';
import { shareSummaryLineOf, useTeamBotShareSummary } from '../contents/shareSummary.ts';
import { teamBotLineOf } from '../contents/teamBotLine.ts';
import { SetupActions, SetupBody, SetupHeader } from '../setup/dialogShell.tsx';
import './browse.css';
import { text } from './messages.ts';
import { shortOwnerLabelOf } from './ownerLabels.ts';
import { isInSidebar } from './sharedBots.ts';
import { useSidebarMembership } from './useSidebarMembership.ts';

interface TeamBotPageProps {
  agent: AgentRow;
  onBack(): void;
  /** The Bot's chat has taken the place of this page. */
  onOpened(): void;
}

/** What a shared Bot is and can do, for somebody who may want it. */
export function TeamBotPage({ agent, onBack, onOpened }: TeamBotPageProps) {
  const texts = useTexts();
  const { say, locale } = texts;
  const { selection } = useClient();
  const { name } = useAgentLabel(agent);
  const { add, remove } = useSidebarMembership(agent.id);
  const { contextAccess, pluginsAccess } = useTeamBotAccess(agent.id);
  const owner = shortOwnerLabelOf(agent);
  const summary = shownValueOf(useTeamBotShareSummary(agent));
  const contents = summary && shareSummaryLineOf(say, summary);
  const described = agent.publicDescription?.trim() || agent.description.trim();
  const description = described || (summary ? teamBotLineOf(texts, { ...agent, name }, summary) : '');
  const isAdded = isInSidebar(agent);
  return (
    <>
      <SetupHeader title={name} back={{ onBack }} />
      <SetupBody>
        <div className="tamb-team-bot-page__head">
          <AgentAvatar agent={agent} size="xl" />
          <ExpandableText dir="auto">{description}</ExpandableText>
          {owner && (
            <KitText as="p" level="label" color="tertiary">
              {owner.kind === 'you' ? say(text.byYou) : say(text.byOwner, { name: owner.name })}
            </KitText>
          )}
          <div>
            <SidebarMembershipButton
              place="page"
              agent={agent}
              isAdded={isAdded}
              onAdd={add}
              onRemove={remove}
            />
          </div>
        </div>
        {contents && <ShareCardText id={contentsText.brings} values={{ name, contents }} marker="subline" />}
        {pluginsAccess.listing
          .map(({ plugins }) => plugins.filter(({ isBotSkills }) => !isBotSkills))
          .row({
            value: (plugins) => (
              <PageSection title={say(text.connectors)} emptyText={say(text.noConnectors)}>
                {plugins.map(({ pluginId, displayName, name: ownName, description, logoUrl }) => (
                  <InfoPaneRow
                    key={pluginId}
                    lead={<PluginTile name={displayName || ownName} iconUrl={logoUrl} />}
                    title={displayName || ownName}
                    meta={description}
                  />
                ))}
              </PageSection>
            ),
          })}
        {contextAccess.skills.map(withoutFiles).row({
          value: (skills) => (
            <PageSection title={say(text.skills)} count={skills.length} emptyText={say(text.noSkills)}>
              {skills.map(({ name: skillName, description }) => (
                <InfoPaneRow
                  key={skillName}
                  lead={<Icon name="book" />}
                  title={skillTitleOf(skillName, locale)}
                  meta={description}
                />
              ))}
            </PageSection>
          ),
        })}
      </SetupBody>
      {isAdded && (
        <SetupActions>
          <KitDialogAction
            variant="primary"
            onClick={() => {
              onOpened();
              selection.select(agent.id);
            }}
          >
            {say(text.openChat)}
          </KitDialogAction>
        </SetupActions>
      )}
    </>
  );
}

interface PageSectionProps {
  title: string;
  count?: number;
  emptyText: string;
  children: ReactNode[];
}

function PageSection({ title, count = 0, emptyText, children }: PageSectionProps) {
  const { locale } = useTexts();
  const headingId = useId();
  return (
    <section className="tamb-team-bot-page__section" aria-labelledby={headingId}>
      <KitText as="h3" id={headingId} level="label" color="secondary">
        {title}
        {count > 0 && (
          <KitText level="label" color="tertiary" numeric>
            {count.toLocaleString(locale)}
          </KitText>
        )}
      </KitText>
      {children.length > 0 ? (
        <InfoPaneCardList labelledBy={headingId}>{children}</InfoPaneCardList>
      ) : (
        <InfoPaneEmptyCopy>{emptyText}</InfoPaneEmptyCopy>
      )}
    </section>
  );
}
