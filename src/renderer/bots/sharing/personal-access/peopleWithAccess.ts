import type { AccessRole, AgentAccess } from '../../../../contracts/host/botAccess.ts';
import type { SharePerson } from '../../../client/sharing/vocabulary.ts';
import { addressKeyOf } from './inviteRows.ts';

export interface PersonWithAccess {
  userId: number;
  /** Null when neither the directory nor an invite knows them. */
  person: SharePerson | null;
  /** The invited address, if the person has another one. */
  invitedAsEmail?: string;
  role: AccessRole;
}

/** By address; those whom nobody knows come last. */
export function peopleWithAccessOf({
  entries,
  creatorUserId,
  personalBotPeople = [],
}: Pick<AgentAccess, 'entries' | 'creatorUserId' | 'personalBotPeople'>): PersonWithAccess[] {
  const rows = entries.flatMap(({ principal, role, invitedAsEmail = '' }): PersonWithAccess[] => {
    if (principal.kind !== 'user' || principal.userId === creatorUserId) return [];
    const { userId } = principal;
    const known = personalBotPeople.find((person) => person.userId === userId);
    if (!known && !invitedAsEmail) return [{ userId, person: null, role }];
    const { name = '', email = invitedAsEmail, avatarPhoto: avatarSrc = null } = known ?? {};
    const isOther = invitedAsEmail !== '' && addressKeyOf(invitedAsEmail) !== addressKeyOf(email);
    return [{ userId, person: { userId, name, email, avatarSrc }, role, ...(isOther && { invitedAsEmail }) }];
  });
  const addressOf = ({ person }: PersonWithAccess) => addressKeyOf(person?.email ?? '');
  return rows.sort(
    (a, b) =>
      Number(!a.person) - Number(!b.person) ||
      addressOf(a).localeCompare(addressOf(b)) ||
      a.userId - b.userId,
  );
}
