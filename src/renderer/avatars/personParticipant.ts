import { type GroupParticipant } from '../platform/app-kit/avatar/participants.ts';
import { initialsOf } from '../platform/app-kit/avatar/initialsOf.ts';
import type { AvatarAuth, RoomPerson } from './avatarClient.ts';
import { photoSourceOf } from './photoSource.ts';

/** The signed-in user as a member of a group's picture. */
export function userParticipant({ status, avatarDataUrl }: AvatarAuth): GroupParticipant | null {
  if (status.kind !== 'logged-in') return null;
  const { authId = 'user', displayName, email } = status;
  return {
    kind: 'person',
    id: authId,
    src: avatarDataUrl,
    initials: initialsOf({ name: displayName, email }),
  };
}

/** Id of a person in a group, as mentions have it too. */
export const roomPersonIdOf = (person: RoomPerson): string => `person:${person.userId ?? person.displayName}`;

export const roomPersonParticipant = (person: RoomPerson): GroupParticipant => ({
  kind: 'person',
  id: roomPersonIdOf(person),
  src: photoSourceOf(person),
  initials: initialsOf({ name: person.displayName }),
});

export interface PersonIdentity {
  id: string;
  avatarUrl?: string | null | undefined;
  personName?: string | null | undefined;
}

/** Null when not even a name is known. The user's own photo is at hand even where others didn't give it. */
export function resolvePerson(
  { id, avatarUrl, personName }: PersonIdentity,
  auth: AvatarAuth,
): GroupParticipant | null {
  const { status } = auth;
  if (status.kind === 'logged-in' && status.authId === id && !avatarUrl) return userParticipant(auth);
  if (!avatarUrl && !personName?.trim()) return null;
  return { kind: 'person', id, src: avatarUrl, initials: initialsOf({ name: personName }) };
}
