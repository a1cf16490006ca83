import { useEffect, useId, useRef } from 'react';
import type { TeamMember } from '../../../contracts/host/teams.ts';
import { shownValue } from '../../../foundation/resources/readState.ts';
import { PersonMonogramAvatar } from '../../avatars/PersonAvatar.tsx';
import { SharePersonAvatar } from '../../bots/sharing/picker/shareAvatars.tsx';
import { shareConfirmDialogOf } from '../../bots/sharing/confirmDialogs.ts';
import { useExposedGate } from '../../client/experiments/featureGates.ts';
import { useAlert } from '../../client/notices/useAlert.ts';
import { useStoreRead } from '../../client/reads/useStoreRead.ts';
import type { AgentRow } from '../../client/roster/agentRow.ts';
import { useBotManagers } from '../../client/sharing/botManagers.ts';
import { text as roleText } from '../../client/sharing/messages.ts';
import { shareFailureText } from '../../client/sharing/shareFailureText.ts';
import { useBotSharing } from '../../client/sharing/useBotSharing.ts';
import { canManageBot, shareAudienceOf } from '../../client/team/teamBotRules.ts';
import { useTeamMemberList } from '../../client/team/useTeamMemberList.ts';
import { useTeamName } from '../../client/team/useTeams.ts';
import { useClient } from '../../client/useClient.tsx';
import { KitMenu } from '../../platform/app-kit/floating/KitMenu.tsx';
import { InfoPaneRow } from '../../platform/app-kit/info-pane/InfoPaneRow.tsx';
import { InfoPaneCardList, InfoPaneSection } from '../../platform/app-kit/info-pane/sections.tsx';
import { useTexts } from '../../platform/messages/useTranslate.ts';
import { peopleSearch } from '../../platform/search/people.ts';
import { useStore } from '../../platform/stores/useStoreSelector.ts';
import { IconButton } from '../../platform/ui-kit/buttons/IconButton.tsx';
import { LazyPeopleSearchMenu } from '../../bots/search-menus/lazySearchMenus.tsx';
import { text } from './messages.ts';

const MANAGERS = { name: 'bot-managers', copy: text.managersFailed };

/** Who looks after a shared Bot, for those who do. */
export function TeamBotManagersSection({ agent }: { agent: AgentRow }) {
  const { serverId, teamId } = agent;
  const wouldShow = canManageBot(agent) && shareAudienceOf(agent) === 'shared';
  const isGateOn = useExposedGate('orvo_bot_team_bot_managers', { isExposed: wouldShow });
  if (!wouldShow || !isGateOn || !serverId || teamId === undefined) return null;
  return <Managers key={`${serverId}/${teamId}`} {...{ agent, serverId, teamId }} />;
}

function Managers({ agent, serverId, teamId }: { agent: AgentRow; serverId: string; teamId: number }) {
  const { say, locale } = useTexts();
  const headingId = useId();
  const section = useRef<HTMLElement>(null);
  const alerts = useAlert();
  const { botAccess } = useClient();
  const managers = useBotManagers(serverId);
  const read = useStoreRead(MANAGERS, managers.snapshots, managers.revalidate);
  const ids = shownValue(useStore(managers.snapshots)) ?? [];
  const members = useTeamMemberList(teamId) ?? [];
  const teamName = useTeamName(teamId) ?? say(roleText.yourTeam);
  const { owner, viewer, members: listed = [] } = shownValue(useBotSharing(agent.id).details) ?? {};
  // Somebody from outside the team can manage the Bot too.
  const guests = listed.flatMap((one): TeamMember[] => {
    if (one.kind !== 'person' || members.some(({ userId }) => userId === one.person.userId)) return [];
    const { userId, name: displayName, email } = one.person;
    return [{ userId, displayName, email, isViewer: userId === viewer?.userId }];
  });

  // The list of who has access names managers too, and changes by another way.
  const access = shownValue(useStore(botAccess.snapshotsFor(serverId)));
  const { revalidate } = managers;
  useEffect(() => {
    if (access) revalidate();
  }, [access, revalidate]);

  const nameOf = (member: TeamMember) => member.displayName.trim() || member.email;
  const change = (kind: 'add-manager' | 'remove-manager', member: TeamMember) => {
    const isViewer = member.userId === viewer?.userId;
    const subject = { name: nameOf(member), isGroup: false, isViewer };
    let isOpen = true;
    const asked = alerts.raise({
      kind: 'confirm',
      ...shareConfirmDialogOf(say, kind, { subject, teamName }),
      async perform() {
        try {
          await (kind === 'add-manager' ? managers.add(member.userId) : managers.remove(member.userId));
        } catch (error) {
          return shareFailureText(say, error);
        }
        botAccess.noteChanged(serverId);
        // The button that was pressed goes with its row.
        if (isOpen) section.current?.focus();
        return null;
      },
    });
    void asked.then(() => (isOpen = false));
  };
  const candidates = members.filter(({ userId }) => userId !== owner?.userId && !ids.includes(userId));
  const search = (query: string) =>
    peopleSearch(candidates, query, locale, ({ displayName: name, email }) => ({ name, email }));
  return (
    <InfoPaneSection
      ref={section}
      heading={say(text.managers)}
      headingId={headingId}
      headingTrailing={
        candidates.length > 0 && (
          <LazyPeopleSearchMenu
            label={say(text.addManager)}
            searchLabel={say(text.searchPeople)}
            items={candidates}
            search={search}
            onSelect={(member) => change('add-manager', member)}
            trigger={
              <IconButton
                icon="plus"
                rounded
                variant="ghost"
                aria-label={say(text.addManager)}
                title={say(text.addManager)}
              />
            }
          />
        )
      }
    >
      {read.row({
        value: (managerIds) => (
          <InfoPaneCardList labelledBy={headingId}>
            {owner && (
              <InfoPaneRow
                lead={<SharePersonAvatar person={owner} size={28} />}
                title={
                  agent.viewerIsOwner === false
                    ? owner.name || owner.email
                    : say(text.you, { name: owner.name || owner.email })
                }
                meta={say(roleText.owner)}
              />
            )}
            {[...members, ...guests]
              .filter(({ userId }) => userId !== owner?.userId && managerIds.includes(userId))
              .map((member) => (
                <InfoPaneRow
                  key={member.userId}
                  lead={<PersonMonogramAvatar person={{ ...member, name: member.displayName }} sizePx={28} />}
                  title={member.isViewer ? say(text.you, { name: nameOf(member) }) : nameOf(member)}
                  meta={say(roleText.manager)}
                  actions={
                    <KitMenu.Item tone="danger" onSelect={() => change('remove-manager', member)}>
                      {say(text.removeManager)}
                    </KitMenu.Item>
                  }
                />
              ))}
          </InfoPaneCardList>
        ),
      })}
    </InfoPaneSection>
  );
}
