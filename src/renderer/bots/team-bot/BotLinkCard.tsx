import { useId } from 'react';
import { AgentAvatar } from '../../avatars/AgentAvatar.tsx';
import { LINK_CARD_PX } from '../../chat/links/linkItems.ts';
import type { AgentRow } from '../../client/roster/agentRow.ts';
import { useAgentLabel } from '../../client/selection/useAgentLabel.ts';
import { isTeamBotSurface, shareAudienceOf } from '../../client/team/teamBotRules.ts';
import { useClient } from '../../client/useClient.tsx';
import { Button } from '../../platform/ui-kit/buttons/Button.tsx';
import { KitRow } from '../../platform/app-kit/rows/KitRow.tsx';
import '../../platform/app-kit/surface/card.css';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { useStoreSelector } from '../../platform/stores/useStoreSelector.ts';
import { TeamBotBadge } from './chips.tsx';
import { teamBotChipText } from './chipText.ts';
import { text } from './messages.ts';
import { CopyShareLinkButton, PublishToTeamButton } from './publishButtons.tsx';
import './teamBot.css';
import { useOpenTeamBotDetails } from './useTeamBotDetails.ts';

/**
 * The card of a Bot that a message links to. In that Bot's own chat, it offers details and sharing instead of opening
 * the Bot.
 */
export function BotLinkCard({ botId }: { botId: string }) {
  const bot = useStoreSelector(useClient().roster.snapshots, ({ agentsById }) => agentsById.get(botId));
  return bot ? <Card bot={bot} /> : null;
}

function Card({ bot }: { bot: AgentRow }) {
  const say = useTranslate();
  const titleId = useId();
  const { selection } = useClient();
  const { name } = useAgentLabel(bot);
  const isCurrent = useStoreSelector(selection.snapshots, ({ currentAgentId }) => currentAgentId === bot.id);
  const openDetails = useOpenTeamBotDetails(bot);
  const isTeamBot = isTeamBotSurface(bot);
  const actions = isCurrent ? (
    <>
      {openDetails && (
        <Button variant="ghost" size="md" onClick={openDetails}>
          {say(text.details)}
        </Button>
      )}
      {shareAudienceOf(bot) === 'shared' ? (
        <CopyShareLinkButton bot={bot} />
      ) : (
        <PublishToTeamButton bot={bot} />
      )}
    </>
  ) : (
    <Button size="md" aria-label={say(text.openNamed, { name })} onClick={() => selection.select(bot.id)}>
      {say(text.open)}
    </Button>
  );
  return (
    <article
      className="tamb-kit-card tamb-bot-link-card"
      style={{ height: LINK_CARD_PX }}
      aria-labelledby={titleId}
    >
      <KitRow
        icon={<AgentAvatar agent={bot} size="lg" />}
        title={
          <>
            <bdi>{name}</bdi>
            {isTeamBot && <TeamBotBadge />}
          </>
        }
        titleId={titleId}
        detail={isTeamBot ? teamBotChipText(say, bot, false) : bot.description}
        trailing={<span className="tamb-bot-link-card__actions">{actions}</span>}
        isTrailingPinned
      />
    </article>
  );
}
