import { AgentAvatar } from '../../avatars/AgentAvatar.tsx';
import type { AgentRow } from '../../client/roster/agentRow.ts';
import './chatHeader.css';

export const ChatHeader = ({ agent }: { agent: AgentRow }) => (
  <header className="tamb-chat-header">
    <div className="tamb-chat-header__identity">
      <AgentAvatar agent={agent} size="md" isStatic={false} />
      <h1>{agent.name}</h1>
    </div>
  </header>
);
