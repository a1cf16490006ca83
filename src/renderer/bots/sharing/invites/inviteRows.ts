import type { AccessInvite, AccessRole, AgentAccess } from '../../../../contracts/host/botAccess.ts';
import { DAY_MS, HOUR_MS } from '../../../../foundation/timing/durations.ts';
import type { SharePerson } from '../../../client/sharing/vocabulary.ts';

export interface PersonWithAccess {
  userId: number;
  /** Null when neither the directory nor an invite knows them. */
  person: SharePerson | null;
  /** The invited address, if the person has another one. */
  invitedAsEmail?: string;
  role: AccessRole;
}

/** Addresses are the same in any case. */
export const addressKeyOf = (email: string): string => email.trim().toLowerCase();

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

export type SendStatus =
  { kind: 'pending' } | { kind: 'sent'; invite: AccessInvite } | { kind: 'failed'; reason: string };

export type InviteRow = { email: string } & (
  | { kind: 'invite'; invite: AccessInvite | undefined; isPending: boolean }
  | { kind: 'failed'; reason: string }
);

/** The newest first. `sends` is by address key, in the order of sending. */
export function mergeInviteRows(
  invites: readonly AccessInvite[],
  sends: ReadonlyMap<string, SendStatus>,
): InviteRow[] {
  const listed = new Map(invites.map((invite) => [addressKeyOf(invite.email), invite]));
  const rows = [...new Set([...listed.keys(), ...sends.keys()])].map((email, order) => {
    const send = sends.get(email);
    const invite = listed.get(email) ?? (send?.kind === 'sent' ? send.invite : undefined);
    const row: InviteRow =
      send?.kind === 'failed'
        ? { kind: 'failed', email, reason: send.reason }
        : { kind: 'invite', email, invite, isPending: send?.kind === 'pending' };
    return { row, order, atMs: invite?.createdAtMs ?? Number.MAX_SAFE_INTEGER };
  });
  return rows.sort((a, b) => b.atMs - a.atMs || b.order - a.order).map(({ row }) => row);
}

export type InviteExpiryLabel = { unit: 'days' | 'hours'; count: number } | { unit: 'tomorrow' | 'today' };

/** Null for an invite that has expired, or never does. */
export function inviteExpiryOf(expiresAtMs: number, nowMs: number): InviteExpiryLabel | null {
  const leftMs = expiresAtMs - nowMs;
  if (leftMs <= 0) return null;
  const dayOf = (ms: number) => new Date(ms).setHours(0, 0, 0, 0);
  const days = Math.round((dayOf(expiresAtMs) - dayOf(nowMs)) / DAY_MS);
  if (days > 1) return { unit: 'days', count: days };
  if (leftMs >= HOUR_MS && leftMs < 12 * HOUR_MS)
    return { unit: 'hours', count: Math.floor(leftMs / HOUR_MS) };
  return { unit: days === 1 ? 'tomorrow' : 'today' };
}
