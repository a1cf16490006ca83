import { AgentAvatar } from '../../../avatars/AgentAvatar.tsx';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import type { ViewedChat } from '../useSteadyAgent.ts';
import './emptyChat.css';
import { text } from './messages.ts';

/** A conversation that hasn't begun. */
export function EmptyChat({ chat: { agent, name } }: { chat: ViewedChat }) {
  const say = useTranslate();
  return (
    <div className="tamb-empty-chat">
      <AgentAvatar agent={agent} size="xl" isStatic={false} />
      <h2>{say(agent.isGroup ? text.groupHello : text.hello, { name })}</h2>
      <p>{say(agent.isGroup ? text.groupLead : text.helloLead)}</p>
    </div>
  );
}
