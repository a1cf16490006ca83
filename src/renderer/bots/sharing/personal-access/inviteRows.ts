import type { AccessInvite } from '../../../../contracts/host/botAccess.ts';
import { DAY_MS, HOUR_MS } from '../../../../foundation/timing/durations.ts';

/** Upper and lower case make no difference in addresses. */
export const addressKeyOf = (email: string): string => email.trim().toLowerCase();

/** An invite that was sent keeps its row for as long as the list is open. */
export type SendStatus = { kind: 'pending' } | ({ kind: 'failed' } & SendFailure);

export interface SendFailure {
  reason: string;
  /** The address belongs to somebody in a team, whom invites don't reach. */
  isTeamAccount?: boolean;
}

export type InviteRow = { email: string } & (
  | { kind: 'invite'; invite: AccessInvite | undefined; isPending: boolean }
  | ({ kind: 'failed' } & SendFailure)
);

/** The newest first. `sends` is by address key, in the order of sending. */
export function mergeInviteRows(
  invites: readonly AccessInvite[],
  sends: ReadonlyMap<string, SendStatus>,
): InviteRow[] {
  const listed = new Map(invites.map((invite) => [addressKeyOf(invite.email), invite]));
  const rows = [...new Set([...listed.keys(), ...sends.keys()])].map((email, order) => {
    const send = sends.get(email);
    const invite = listed.get(email);
    const row: InviteRow =
      send?.kind === 'failed'
        ? { ...send, email }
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
