import type { AgentRow } from '../../client/roster/agentRow.ts';
import { LastActivityBlock } from './lastActivity.tsx';
import { MessagingGroupPanel } from './MessagingGroupPanel.tsx';

/** The messaging group in which a Bot speaks outside the app. */
export const BotSidePanel = ({ agent }: { agent: AgentRow }) =>
  agent.isMessagingGroupBot && (
    <MessagingGroupPanel
      agentId={agent.id}
      name={agent.name}
      fallback={(detail) => <LastActivityBlock lastActivityAt={agent.lastActivityAt} detail={detail} />}
    />
  );
