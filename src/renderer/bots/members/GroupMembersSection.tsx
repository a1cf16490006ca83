import { use, useId, useRef } from 'react';
import { AgentAvatar } from '../../avatars/AgentAvatar.tsx';
import { useAction } from '../../client/actions/useAction.ts';
import { type AgentRow, isServerHosted } from '../../client/roster/agentRow.ts';
import { ShellActionsContext } from '../../client/shellActions.ts';
import { useClient } from '../../client/useClient.tsx';
import { IconButton } from '../../platform/ui-kit/buttons/IconButton.tsx';
import { useInfoPaneArrivals } from '../../platform/app-kit/info-pane/arrivals.ts';
import { InfoPaneEmptyCopy } from '../../platform/app-kit/info-pane/emptyStates.tsx';
import { InfoPaneRow } from '../../platform/app-kit/info-pane/InfoPaneRow.tsx';
import { InfoPaneCardList, InfoPaneSection } from '../../platform/app-kit/info-pane/sections.tsx';
import { KitText } from '../../platform/app-kit/text/KitText.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { useStore } from '../../platform/stores/useStoreSelector.ts';
import { AddMemberMenu, AddPeopleMenu } from './addMenus.tsx';
import { GroupMemberRows, RowButton } from './GroupMemberRows.tsx';
import './members.css';
import { text } from './messages.ts';
import { PeopleCountBadge } from './sidebarButtons.tsx';
import { useAddGroupPeople, useFailureNotice } from './useAddGroupPeople.ts';

/** A group on the server takes only Bots on the server, and a team's group only the team's Bots. */
const mayJoin = (bot: AgentRow, group: AgentRow): boolean =>
  !bot.isGroup &&
  !group.memberIds.includes(bot.id) &&
  (isServerHosted(group) ? isServerHosted(bot) : bot.visibility !== 'team') &&
  (group.teamId === undefined ? !bot.isHiddenFromSidebar : bot.teamId === group.teamId);

export function GroupMembersSection({ agent: group }: { agent: AgentRow }) {
  const say = useTranslate();
  const headingId = useId();
  const section = useRef<HTMLElement>(null);
  const shell = use(ShellActionsContext);
  const { roster, alert } = useClient();
  const { agents, agentsById } = useStore(roster.snapshots);
  const adding = useAddGroupPeople(group);
  const change = useAction((write: () => Promise<void>) => write());
  const notice = useFailureNotice(change.failure) ?? adding.notice;

  const { id, memberIds, people = [] } = group;
  const bots = memberIds.flatMap((memberId) => agentsById.get(memberId) ?? []);
  const entering = useInfoPaneArrivals(
    memberIds,
    { isSettled: true, isVisible: true, placement: 'anywhere' },
    id,
  );
  const mayManage = group.viewerIsOwner !== false || group.viewerCanManage === true;
  const candidates = mayManage ? agents.rows.filter((bot) => mayJoin(bot, group)) : [];

  const setBots = (wantedIds: string[]) => change.dispatch(() => roster.setGroupMembers(id, wantedIds));
  const removePerson = (userId: number) =>
    change.dispatch(() => roster.removeGroupPeople({ id, userIds: [userId] }));
  /** The button goes with its row, and the focus would fall out of the pane. */
  const keepFocus = () => section.current?.focus();
  const viewerId = people.find(({ isViewer }) => isViewer)?.userId;
  const leave = async (userId: number) => {
    const question = {
      title: say(text.leaveTitle),
      description: say(text.leaveDetail),
      confirmLabel: say(text.leave),
    };
    if (await alert.alert({ kind: 'confirm', destructive: true, ...question })) removePerson(userId);
  };

  const addButton = (icon: 'plus' | 'person', label: string) => (
    <IconButton icon={icon} rounded variant="ghost" aria-label={label} title={label} />
  );
  return (
    <InfoPaneSection
      ref={section}
      className="tamb-group-members-section"
      heading={say(text.members)}
      headingId={headingId}
      headingTrailing={
        <span className="tamb-group-members-section__tools">
          {people.length > 0 && <PeopleCountBadge count={people.length} />}
          {adding.showAddRow && (
            <AddPeopleMenu
              candidates={adding.candidates}
              present={adding.present}
              onAdd={adding.addPerson}
              trigger={addButton('person', say(text.addPeople))}
            />
          )}
          {candidates.length > 0 && (
            <AddMemberMenu
              candidates={candidates}
              onAdd={(botId) => setBots([...memberIds, botId])}
              trigger={addButton('plus', say(text.addMember))}
            />
          )}
        </span>
      }
    >
      <InfoPaneCardList labelledBy={headingId}>
        <GroupMemberRows
          agent={group}
          onRemove={
            mayManage
              ? (userId) => {
                  keepFocus();
                  removePerson(userId);
                }
              : undefined
          }
          onLeave={viewerId === undefined ? undefined : () => void leave(viewerId)}
        />
        {bots.map((bot) => (
          <InfoPaneRow
            key={bot.id}
            lead={<AgentAvatar agent={bot} size="md" />}
            title={bot.name}
            meta={bot.description}
            isEntering={entering.has(bot.id)}
            onOpen={shell?.openEntity && (() => shell.openEntity?.(bot.id))}
            trailing={
              mayManage &&
              bots.length > 1 && (
                <RowButton
                  aria-label={say(text.removeNamed, { memberName: bot.name })}
                  onClick={() => {
                    keepFocus();
                    setBots(memberIds.filter((memberId) => memberId !== bot.id));
                  }}
                >
                  {say(text.remove)}
                </RowButton>
              )
            }
          />
        ))}
      </InfoPaneCardList>
      {bots.length === 0 && <InfoPaneEmptyCopy>{say(text.noBots)}</InfoPaneEmptyCopy>}
      {notice && (
        <KitText as="p" role="alert" level="label" className="tamb-group-members-section__notice">
          {notice}
        </KitText>
      )}
    </InfoPaneSection>
  );
}
