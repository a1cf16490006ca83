import { useFeatureGate } from '../../client/experiments/featureGates.ts';
import type { AgentRow } from '../../client/roster/agentRow.ts';
import { DETAILS_PANEL_GATE } from '../../client/team/teamBotRules.ts';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { Tooltip } from '../../platform/ui-kit/floating/Tooltip.tsx';
import { Icon } from '../../platform/ui-kit/icon/Icon.tsx';
import { teamBotChipText } from './chipText.ts';
import { text } from './messages.ts';
import './teamBot.css';

export const TeamBotChip = ({ bot }: { bot: AgentRow }) => (
  <Chip bot={bot} size="sm" isDetailsPanelOn={useFeatureGate(DETAILS_PANEL_GATE)} />
);

export const TeamBotChipPlain = ({ bot }: { bot: AgentRow }) => (
  <Chip bot={bot} size={12} isDetailsPanelOn={false} />
);

function Chip({
  bot,
  size,
  isDetailsPanelOn,
}: {
  bot: AgentRow;
  size: 'sm' | 12;
  isDetailsPanelOn: boolean;
}) {
  const say = useTranslate();
  return (
    <Tooltip content={teamBotChipText(say, bot, isDetailsPanelOn)} openDelay={0}>
      <span role="img" className="tamb-team-bot-chip" aria-label={say(text.teamBot)} data-tamb-team-bot-chip>
        <Icon name={isDetailsPanelOn ? 'people' : 'building'} size={size} aria-hidden />
      </span>
    </Tooltip>
  );
}

export function TeamBotBadge() {
  const say = useTranslate();
  return (
    <span role="img" className="tamb-team-bot-badge" aria-label={say(text.teamBot)}>
      <Icon name={useFeatureGate(DETAILS_PANEL_GATE) ? 'people' : 'building'} size={12} aria-hidden />
    </span>
  );
}
