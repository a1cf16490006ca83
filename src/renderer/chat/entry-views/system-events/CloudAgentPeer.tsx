import type { CloudAgentInfo } from '../../../../contracts/coordinator/cloudAgents.ts';
import { useCloudAgentInfo } from '../../../client/cloud-agents/useCloudAgentInfo.ts';
import { lazyModule } from '../../../platform/lazyModule.tsx';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { Icon } from '../../../platform/ui-kit/icon/Icon.tsx';
import type { AgentCommPeer } from '../../rows/agentComms.ts';
import { runDisplayOf } from '../../cloud-agents/runDisplay.ts';
import { text } from './messages.ts';
import './systemEvents.css';

const StatusMark = lazyModule(() => import('../../cloud-agents/card-kit/cardKit.tsx')).component(
  (module) => module.CloudAgentStatusMark,
);

/** The name that a cloud agent has given itself goes first. */
export function usePeerIdentity(author: AgentCommPeer | undefined): {
  name: string;
  info: CloudAgentInfo | null;
} {
  const say = useTranslate();
  const info = useCloudAgentInfo(author?.kind === 'cloud-agent' ? author.id : null) ?? null;
  if (author?.kind !== 'cloud-agent') return { name: author?.name ?? '', info };
  // A peer without a name goes by its id, which tells a reader nothing.
  const givenName = author.name === author.id ? say(text.cloudAgent) : author.name;
  return { name: info?.name.trim() || givenName, info };
}

export function CloudAgentPeerLabel({ author }: { author: AgentCommPeer }) {
  const { name, info } = usePeerIdentity(author);
  return (
    <span data-cloud-agent-peer={author.id}>
      {name}
      {info && <StatusMark display={runDisplayOf(info)} />}
    </span>
  );
}

export const CloudAgentMark = ({ sizePx }: { sizePx: number }) => (
  <span className="tamb-cloud-agent-mark" style={{ width: sizePx, height: sizePx }} aria-hidden>
    <Icon name="mivren-logo" variant="filled" size="sm" />
  </span>
);
