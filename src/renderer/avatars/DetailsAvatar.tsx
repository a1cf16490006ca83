import { useRef } from 'react';
import { avatarColorOf, avatarShapeOf } from '../../foundation/model/bots/botLooks.ts';
import { avatarPx } from '../platform/app-kit/avatar/sizes.ts';
import type { MascotEngine } from '../platform/mascot/engine/engine.ts';
import { AgentAvatar } from './AgentAvatar.tsx';
import { useAgentLiveState } from './agentLiveState.ts';
import type { AvatarAgent } from './avatarClient.ts';
import { photoSourceOf } from './photoSource.ts';
import { ReactingBotMark } from './ReactingBotMark.tsx';

/** The large avatar at the head of a Bot's or a group's details. */
export function DetailsAvatar({ agent }: { agent: AvatarAgent }) {
  const markRef = useRef<MascotEngine>(null);
  const activity = useAgentLiveState(agent);
  if (agent.isGroup) return <AgentAvatar agent={agent} size="xl" />;
  return (
    <ReactingBotMark
      agent={agent}
      character={{ shape: avatarShapeOf(agent), color: avatarColorOf(agent) }}
      dataUrl={photoSourceOf(agent)}
      markRef={markRef}
      sizePx={avatarPx('xl')}
      activity={activity}
    />
  );
}
