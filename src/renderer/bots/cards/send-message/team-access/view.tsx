import { AgentAvatar } from '../../../../avatars/AgentAvatar.tsx';
import type { AgentRow } from '../../../../client/roster/agentRow.ts';
import { useAgentRow } from '../../../../client/roster/useAgentRow.ts';
import { useAgentLabel } from '../../../../client/selection/useAgentLabel.ts';
import { isPrivateToViewer } from '../../../../client/team/teamBotRules.ts';
import { KitSurface, KitSurfaceRow } from '../../../../platform/app-kit/surface/KitSurface.tsx';
import { KitText } from '../../../../platform/app-kit/text/KitText.tsx';
import type { CardViewProps } from '../../../../chat/entry-views/pieces/cardRoutes.tsx';
import { BotShareStateLine } from '../../../sharing/control/BotShareStateLine.tsx';
import { BotShareTrigger } from '../../../sharing/control/BotShareTrigger.tsx';
import { useHasSharePopover } from '../../../sharing/control/shareControlKind.ts';
import './teamAccess.css';

/** Shows who can use the Bot at present, not when the card was sent. */
export default function TeamAccessCard({ agentId }: CardViewProps) {
  const agent = useAgentRow(agentId);
  return agent && <AccessLine agent={agent} />;
}

function AccessLine({ agent }: { agent: AgentRow }) {
  const { name } = useAgentLabel(agent);
  const hasPopover = useHasSharePopover(agent);
  return (
    <KitSurface surface="elevated" aria-label={name}>
      <KitSurfaceRow
        leading={<AgentAvatar agent={agent} size="md" />}
        trailing={hasPopover && <BotShareTrigger agent={agent} placement="pane-header" />}
      >
        <div className="tamb-team-access">
          <KitText level="body2" weight="medium" truncate>
            <bdi>{name}</bdi>
          </KitText>
          <BotShareStateLine
            botId={agent.id}
            align="start"
            isPrivateToViewer={isPrivateToViewer(agent)}
            reservesSpace
          />
        </div>
      </KitSurfaceRow>
    </KitSurface>
  );
}
