import { noteBotUpdated } from '../../avatars/botReactions.ts';
import { publishStateOf } from '../../../foundation/model/bots/botSharing.ts';
import { PublishToTeamButton } from '../../bots/team-bot/publishButtons.tsx';
import { useBotPublishability } from '../../bots/team-bot/useBotPublishability.ts';
import type { AgentRow } from '../../client/roster/agentRow.ts';
import { useAgentLabel } from '../../client/selection/useAgentLabel.ts';
import { canPublishBot } from '../../client/team/teamBotRules.ts';
import { useTeamName } from '../../client/team/useTeams.ts';
import { KitText } from '../../platform/app-kit/text/KitText.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { Icon } from '../../platform/ui-kit/icon/Icon.tsx';
import { text } from './messages.ts';
import './overview.css';

/** For a Bot that its team doesn't see yet. */
export function DraftNotice({ agent }: { agent: AgentRow }) {
  const say = useTranslate();
  const { name } = useAgentLabel(agent);
  const team = useTeamName(agent.teamId ?? null);
  const state = publishStateOf(agent);
  const isDraft = state !== 'published' && canPublishBot(agent);
  const publishability = useBotPublishability(agent, isDraft);
  if (!isDraft) return null;
  const draft = team ? say(text.draft, { name, team }) : say(text.draftNoTeam, { name });
  const isUnfinished = publishability === 'not-publishable';
  return (
    <section className="tamb-team-bot-draft">
      <Icon name="wrench" />
      <KitText as="p" level="body2" color="secondary">
        {state === 'hidden_in_setup'
          ? say(text.inSetup)
          : isUnfinished
            ? say(text.unfinished, { name })
            : draft}
      </KitText>
      <PublishToTeamButton bot={agent} onPublished={() => noteBotUpdated(agent.id)} />
    </section>
  );
}
