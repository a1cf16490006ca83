import { useId } from 'react';
import { shownValue } from '../../../../foundation/resources/readState.ts';
import { PersonMonogramAvatar } from '../../../avatars/PersonAvatar.tsx';
import type { AgentRow } from '../../../client/roster/agentRow.ts';
import { useBotSharing } from '../../../client/sharing/useBotSharing.ts';
import type { BotShareDetails } from '../../../client/sharing/vocabulary.ts';
import { useTeamMemberList } from '../../../client/team/useTeamMemberList.ts';
import { useWorkingTeamId } from '../../../client/team/useTeams.ts';
import { KitAvatar } from '../../../platform/app-kit/avatar/KitAvatar.tsx';
import { InfoPaneRow } from '../../../platform/app-kit/info-pane/InfoPaneRow.tsx';
import { InfoPaneCardList, InfoPaneSection } from '../../../platform/app-kit/info-pane/sections.tsx';
import { useTexts } from '../../../platform/messages/useTranslate.ts';
import { type TopUsersFigures, topUserRowsOf, type UserRole } from './shownFigures.ts';
import { text } from './messages.ts';

const AVATAR_PX = 28;

function roleIn(access: BotShareDetails | undefined, userId: number): UserRole | null {
  if (access?.owner.userId === userId) return 'owner';
  const member = access?.members.find((one) => one.kind === 'person' && one.person.userId === userId);
  if (!member) return null;
  return member.role === 'manager' ? 'manager' : 'collaborator';
}

export function TopUsers({ agent, usage }: { agent: AgentRow; usage: TopUsersFigures }) {
  const { say, locale } = useTexts();
  const headingId = useId();
  const workingTeamId = useWorkingTeamId();
  const roster = useTeamMemberList(agent.teamId ?? workingTeamId) ?? [];
  const access = shownValue(useBotSharing(agent.id).details);
  const rows = topUserRowsOf(usage.topUsers, usage.topUsersTotalMessages, roster, (userId) =>
    roleIn(access, userId),
  );
  if (rows.length === 0) return null;

  const percent = new Intl.NumberFormat(locale, { style: 'percent' });
  const heading =
    usage.topUsersDays === null
      ? say(text.topUsers)
      : say(text.topUsersOfDays, { count: usage.topUsersDays });
  return (
    <InfoPaneSection {...{ heading, headingId }}>
      <InfoPaneCardList labelledBy={headingId}>
        {rows.map(({ key, user, member, isMember, isSelf, role, barFraction, messageShare }) => {
          const name = member?.displayName ?? user.displayName;
          const marks = [isSelf && say(text.you), role && say(text[role]), !isMember && say(text.external)];
          return (
            <InfoPaneRow
              key={key}
              lead={
                isMember ? (
                  <PersonMonogramAvatar person={{ email: '', ...member, name }} sizePx={AVATAR_PX} />
                ) : (
                  <KitAvatar icon="person" sizePx={AVATAR_PX} />
                )
              }
              title={name}
              meta={marks.filter(Boolean).join(' · ')}
              accessory={
                <span className="tamb-top-user">
                  <span className="tamb-top-user__bar" aria-hidden>
                    <span style={{ inlineSize: `${barFraction * 100}%` }} />
                  </span>
                  <span>{say(text.messageCount, { count: user.userTurns })}</span>
                  <span>{percent.format(messageShare)}</span>
                </span>
              }
            />
          );
        })}
      </InfoPaneCardList>
    </InfoPaneSection>
  );
}
