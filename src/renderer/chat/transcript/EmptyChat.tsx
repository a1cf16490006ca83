import { AgentAvatar } from '../../avatars/AgentAvatar.tsx';
import type { AgentRow } from '../../client/roster/agentRow.ts';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { text } from '../messages.ts';
import './emptyChat.css';

/** A conversation that hasn't begun. */
export function EmptyChat({ agent }: { agent: AgentRow }) {
  const say = useTranslate();
  return (
    <div className="tamb-empty-chat">
      <AgentAvatar agent={agent} size="xl" isStatic={false} />
      <h2>{say(text.hello, { name: agent.name })}</h2>
      <p>{say(text.helloLead)}</p>
    </div>
  );
}
