import type { CSSProperties } from 'react';
import { AvatarMark } from '../platform/app-kit/avatar/AvatarMark.tsx';
import { avatarColorOf, avatarShapeOf } from '../../foundation/model/bots/botLooks.ts';
import { GroupPicture } from '../platform/app-kit/avatar/GroupPicture.tsx';
import { type AvatarSizeProps, avatarPx } from '../platform/app-kit/avatar/sizes.ts';
import { useAgentLiveState } from './agentLiveState.ts';
import type { AvatarAgent } from './avatarClient.ts';
import { useGroupAvatarParticipants } from './groupParticipants.ts';
import { photoSourceOf } from './photoSource.ts';

export interface AgentAvatarProps extends AvatarSizeProps {
  agent: AvatarAgent;
  /** Whether the mark rests. Otherwise it shows what the Bot is doing. */
  isStatic?: boolean;
  style?: CSSProperties;
}

/** A Bot, or all who are in a group. */
export const AgentAvatar = ({ isStatic = true, ...props }: AgentAvatarProps) =>
  props.agent.isGroup ? <GroupAvatar {...props} /> : <Mark {...props} isStatic={isStatic} />;

/** One component for both, so that a Bot that begins to work keeps its mark. */
const Mark = ({ agent, isStatic, ...look }: AgentAvatarProps) => (
  <AvatarMark
    {...look}
    avatarKey={agent.id}
    shape={avatarShapeOf(agent)}
    color={avatarColorOf(agent)}
    photoUrl={photoSourceOf(agent)}
    state={useAgentLiveState(isStatic ? null : agent)}
  />
);

const GroupAvatar = ({ agent, size = 'md', fillPx, style }: AgentAvatarProps) => (
  <GroupPicture
    participants={useGroupAvatarParticipants(agent)}
    sizePx={avatarPx(size, fillPx)}
    style={style}
  />
);

/** The photo or the body, for places that show one Bot and know its size. */
export const AgentPhotoOrMark = ({
  sizePx,
  ...props
}: {
  agent: AvatarAgent;
  sizePx: number;
  style?: CSSProperties;
}) => <Mark {...props} fillPx={sizePx} isStatic />;
