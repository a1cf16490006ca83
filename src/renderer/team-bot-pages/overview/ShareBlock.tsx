import type { Texts } from '../../../foundation/messages/texts.ts';
import { shownValue } from '../../../foundation/resources/readState.ts';
import { BotShareStateLine } from '../../bots/sharing/control/BotShareStateLine.tsx';
import { BotShareTrigger } from '../../bots/sharing/control/BotShareTrigger.tsx';
import { useHasSharePopover } from '../../bots/sharing/control/shareControlKind.ts';
import type { AgentRow } from '../../client/roster/agentRow.ts';
import { useBotSharing } from '../../client/sharing/useBotSharing.ts';
import { useTeamMemberList } from '../../client/team/useTeamMemberList.ts';
import { initialsOf } from '../../platform/app-kit/avatar/initialsOf.ts';
import { KitAvatarStack } from '../../platform/app-kit/avatar/KitAvatarStack.tsx';
import { KitText } from '../../platform/app-kit/text/KitText.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { text } from './messages.ts';
import './overview.css';
import { type PeopleSummary, peopleSummaryOf } from './peopleSummary.ts';

const MOST_AVATARS = 2;

/** Who reaches the Bot, and the way to change that. */
export function ShareBlock({ agent }: { agent: AgentRow }) {
  const hasPopover = useHasSharePopover(agent);
  const details = shownValue(useBotSharing(agent.id).details);
  const team = useTeamMemberList(agent.teamId ?? null);
  return (
    <div className="tamb-team-bot-people">
      {details && team ? (
        <People summary={peopleSummaryOf(details, team)} />
      ) : (
        <BotShareStateLine botId={agent.id} align="start" reservesSpace tellsFailure />
      )}
      {hasPopover && <BotShareTrigger key={agent.id} agent={agent} placement="overview" />}
    </div>
  );
}

function People({ summary }: { summary: PeopleSummary }) {
  const say = useTranslate();
  const line = summaryLineOf(say, summary);
  return (
    <span className="tamb-team-bot-people__summary" title={line}>
      <KitAvatarStack
        sizePx={28}
        participants={summary.people.slice(0, MOST_AVATARS).map((person) => ({
          initials: initialsOf(person),
          src: person.avatarSrc,
          color: 'var(--mivren-text-secondary)',
          tint: 'var(--mivren-bg-quaternary)',
        }))}
      />
      <KitText level="label" color="secondary" truncate>
        <bdi>{line}</bdi>
      </KitText>
    </span>
  );
}

function summaryLineOf(say: Texts['say'], { people, othersCount }: PeopleSummary): string {
  const [, other] = people;
  const name = other && (other.name.trim().split(/\s+/)[0] || other.email || say(text.someone));
  if (othersCount === null) return name ? say(text.youAndMore, { name }) : say(text.onlyYouAndMore);
  if (!name) return say(text.onlyYou);
  return othersCount === 1
    ? say(text.youAndOne, { name })
    : say(text.youAndOthers, { name, count: othersCount - 1 });
}
