import type { TeamsTeamEnablement } from '../../../../contracts/host/teamsApp.ts';

/** What holds linking back, and who can change that. */
export interface LinkHold {
  reason: 'reconnect' | 'not-enabled';
  /** Null for a member of the team, who can only ask an admin. */
  adminPageUrl: string | null;
}

export type LinkState<Link> =
  | { kind: 'linked'; links: readonly Link[] }
  | { kind: 'not-linked' | 'linkable' }
  | { kind: 'held'; hold: LinkHold };

/** Existing links are shown even where no new ones can be made. */
export function linkStateOf<Link>(
  { links, teamEnablement }: { links: readonly Link[]; teamEnablement: TeamsTeamEnablement | null },
  canStartLink: boolean,
): LinkState<Link> {
  if (links.length > 0) return { kind: 'linked', links };
  if (!canStartLink) return { kind: 'not-linked' };
  if (!teamEnablement) return { kind: 'linkable' };
  const { reconnectRequired, adminPageUrl } = teamEnablement;
  return { kind: 'held', hold: { reason: reconnectRequired ? 'reconnect' : 'not-enabled', adminPageUrl } };
}
