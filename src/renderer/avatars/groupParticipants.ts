import { useCallback, useMemo } from 'react';
import type { GroupParticipant } from '../platform/app-kit/avatar/participants.ts';
import { useStoreSelector } from '../platform/stores/useStoreSelector.ts';
import { type AvatarAgent, useAvatarClient } from './avatarClient.ts';
import { roomPersonParticipant, userParticipant } from './personParticipant.ts';
import { photoSourceOf } from './photoSource.ts';

/** Who is in the picture of a group. */
export function useGroupAvatarParticipants(group: AvatarAgent): readonly GroupParticipant[] {
  const { roster, auth } = useAvatarClient('A group avatar');
  const { memberIds } = group;
  // Rosters change all the time; the picture only with its members' looks.
  const members = useStoreSelector(
    roster.snapshots,
    useCallback(({ agentsById }) => membersOf(memberIds, agentsById), [memberIds]),
  );
  const user = useStoreSelector(auth.snapshots, userParticipant);
  return useMemo(() => groupParticipants(group, members, user), [group, members, user]);
}

const membersOf = (ids: readonly string[] = [], agentsById: ReadonlyMap<string, AvatarAgent>) =>
  ids.flatMap((id) => {
    const member = agentsById.get(id);
    return member ? [botParticipant(member)] : [];
  });

const botParticipant = ({ id, avatarShape, avatarColor, ...photos }: AvatarAgent): GroupParticipant => ({
  kind: 'bot',
  id,
  avatarUrl: photoSourceOf(photos),
  avatarShape,
  avatarColor,
});

function groupParticipants(
  { id, people, ...photos }: AvatarAgent,
  members: readonly GroupParticipant[],
  user: ReturnType<typeof userParticipant>,
): readonly GroupParticipant[] {
  const placeholder: GroupParticipant = { kind: 'bot', id };
  const src = photoSourceOf(photos);
  const photo: GroupParticipant[] = src ? [{ kind: 'picture', src }] : [];
  if (people) {
    if (photo.length > 0) return photo;
    const everyone = [...people.filter((person) => !person.isViewer).map(roomPersonParticipant), ...members];
    return everyone.length > 0 ? everyone : [placeholder];
  }
  const bots = photo.length > 0 ? photo : members.length > 0 ? members : [placeholder];
  return user ? [user, ...bots] : bots;
}
