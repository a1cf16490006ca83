import { AgentAvatar } from '../../../avatars/AgentAvatar.tsx';
import { ClaimedAgentMark } from '../../../avatars/ClaimedAgentMark.tsx';
import { useMarkSource } from '../../../avatars/useMarkSource.ts';
import type { AgentRow } from '../../../client/roster/agentRow.ts';
import { avatarColorOf } from '../../../../foundation/model/bots/botLooks.ts';
import { avatarPx } from '../../../platform/app-kit/avatar/sizes.ts';

const size = { width: avatarPx('lg'), height: avatarPx('lg') };

/** Only a Bot at work moves, or one that has something to celebrate: a list of moving faces would keep the page painting all day. */
export function RowAvatar({ agent }: { agent: AgentRow }) {
  const isMoving = useMarkSource(agent.id, { ifHeld: !agent.isRunning }) !== null;
  const still = <AgentAvatar agent={agent} size="lg" />;
  if (!isMoving) return still;
  return (
    <ClaimedAgentMark agentId={agent.id} color={avatarColorOf(agent)} style={size}>
      {still}
    </ClaimedAgentMark>
  );
}
