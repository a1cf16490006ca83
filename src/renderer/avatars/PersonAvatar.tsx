import { useCallback } from 'react';
import { parseAgentId } from '../../foundation/model/bots/agentId.ts';
import { AvatarMark } from '../platform/app-kit/avatar/AvatarMark.tsx';
import { avatarColorOf, avatarShapeOf } from '../../foundation/model/bots/botLooks.ts';
import { GroupPicture } from '../platform/app-kit/avatar/GroupPicture.tsx';
import { type NamedPerson, initialsOf } from '../platform/app-kit/avatar/initialsOf.ts';
import { KitAvatar } from '../platform/app-kit/avatar/KitAvatar.tsx';
import { type AvatarSizeProps, avatarPx } from '../platform/app-kit/avatar/sizes.ts';
import { useStore, useStoreSelector } from '../platform/stores/useStoreSelector.ts';
import { AgentAvatar } from './AgentAvatar.tsx';
import { useAvatarClient } from './avatarClient.ts';
import { type Photographed, photoSourceOf } from './photoSource.ts';
import { type PersonIdentity, resolvePerson } from './personParticipant.ts';

export interface PersonAvatarProps extends PersonIdentity, AvatarSizeProps {
  isStatic?: boolean;
}

/** Whoever has this id: a Bot of the roster, or a person. */
export function PersonAvatar({
  id,
  avatarUrl,
  personName,
  size = 'sm',
  fillPx,
  isStatic = true,
}: PersonAvatarProps) {
  const { roster, auth } = useAvatarClient('PersonAvatar');
  const bot = useStoreSelector(
    roster.snapshots,
    useCallback(({ agentsById }) => (parseAgentId(id) === null ? undefined : agentsById.get(id)), [id]),
  );
  const user = useStore(auth.snapshots);
  if (bot) return <AgentAvatar agent={bot} {...{ size, fillPx, isStatic }} />;

  const person = resolvePerson({ id, avatarUrl, personName }, user);
  if (person) return <GroupPicture participants={[person]} sizePx={avatarPx(size, fillPx)} />;
  return (
    <AvatarMark
      avatarKey={id}
      shape={avatarShapeOf({ id })}
      color={avatarColorOf({ id })}
      photoUrl={avatarUrl}
      {...{ size, fillPx }}
    />
  );
}

export type PersonRecord = Pick<NamedPerson, 'name' | 'email'> & Photographed;

/** A person who can't be a Bot: the photo, or initials. */
export const PersonMonogramAvatar = ({ person, sizePx }: { person: PersonRecord; sizePx: number }) => (
  <KitAvatar
    src={photoSourceOf(person)}
    initials={initialsOf(person)}
    sizePx={sizePx}
    color="var(--mivren-text-secondary)"
    tint="var(--mivren-bg-quaternary)"
  />
);
