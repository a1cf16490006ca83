import type {
  AccessChange,
  AddedAudience,
  AudienceChange,
  GrantableRole,
  ShareChange,
} from './vocabulary.ts';

/** A change as an edit of the access list, in which the team and the organization have a row each. */
export type ShareRowChange =
  | Exclude<AccessChange, { kind: 'set-general-access' }>
  | { kind: 'set-organization-row'; role: GrantableRole }
  | { kind: 'set-team-row'; on: true; role: GrantableRole; clearsOrganization: boolean }
  | { kind: 'set-team-row'; on: false; clearsList: boolean; clearsOrganization: boolean };

export function shareChangeRowsOf(change: AccessChange): ShareRowChange {
  if (change.kind !== 'set-general-access') return change;
  const { access } = change;
  if (access.kind === 'organization') return { kind: 'set-organization-row', role: access.role };
  const { clearsOrganization = false } = access;
  return access.kind === 'everyone'
    ? { kind: 'set-team-row', on: true, role: access.role, clearsOrganization }
    : { kind: 'set-team-row', on: false, clearsList: access.clearsList ?? false, clearsOrganization };
}

export const letsSomebodyIn = (row: ShareRowChange): boolean =>
  row.kind === 'add' || row.kind === 'set-organization-row' || (row.kind === 'set-team-row' && row.on);

export interface BotShareAvailability {
  isPrivateToViewer: boolean;
  /** Sharing gives the team a copy, and this Bot stays private. */
  isSharedThroughTeamCopy: boolean;
  doesCreateLinkPublish: boolean;
}

function addedAudience(availability: BotShareAvailability, change: ShareChange): AddedAudience {
  if (availability.isSharedThroughTeamCopy) return 'none';
  const isBroad =
    change.kind === 'create-link'
      ? availability.doesCreateLinkPublish
      : letsSomebodyIn(shareChangeRowsOf(change));
  return isBroad ? 'broad' : 'none';
}

export const toAudienceChange = (
  availability: BotShareAvailability,
  change: ShareChange,
): AudienceChange => ({
  isPrivateToViewer: availability.isPrivateToViewer,
  addedAudience: addedAudience(availability, change),
});
