import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { Icon } from '../../../platform/ui-kit/icon/Icon.tsx';
import type { AgentCommPeer } from '../../rows/agentComms.ts';
import { text } from './messages.ts';
import './systemEvents.css';

// LATER(cloud-agents): `info` from the cloud agent store; its name goes first, and its status mark follows the label.
export function usePeerIdentity(author: AgentCommPeer | undefined): { name: string } {
  const say = useTranslate();
  if (author?.kind !== 'cloud-agent') return { name: author?.name ?? '' };
  // A peer without a name goes by its id, which tells a reader nothing.
  return { name: author.name === author.id ? say(text.cloudAgent) : author.name };
}

export const CloudAgentPeerLabel = ({ author }: { author: AgentCommPeer }) => (
  <span data-cloud-agent-peer={author.id}>{usePeerIdentity(author).name}</span>
);

export const CloudAgentMark = ({ sizePx }: { sizePx: number }) => (
  <span className="tamb-cloud-agent-mark" style={{ width: sizePx, height: sizePx }} aria-hidden>
    <Icon name="mivren-logo" variant="filled" size="sm" />
  </span>
);
