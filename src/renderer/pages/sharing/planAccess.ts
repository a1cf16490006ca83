import type { CanvasShareAccess, CanvasSharePrincipal } from '../../../contracts/host/pages.ts';

/** What the user changes in the list of those who may see a page. */
export type PeopleChange =
  { kind: 'add' | 'remove'; principal: CanvasSharePrincipal } | { kind: 'open-to-team'; isOpen: boolean };

export type AccessPatch = Pick<CanvasShareAccess, 'principals' | 'openToTeam' | 'expectedStateToken'> & {
  openToOrganization?: boolean;
};

export function principalKeyOf(principal: CanvasSharePrincipal): string {
  switch (principal.kind) {
    case 'user':
      return `user:${principal.userId}`;
    case 'group':
      return `group:${principal.groupId}`;
    case 'team':
      return `team:${principal.teamId}`;
  }
}

/** Null when nothing changes. The patch holds only for this access, whose token it carries. */
export function planAccess(access: CanvasShareAccess, change: PeopleChange): AccessPatch | null {
  const { principals, openToTeam, openToOrganization, expectedStateToken } = access;
  if (change.kind === 'open-to-team') {
    if (openToTeam === change.isOpen && !openToOrganization) return null;
    return {
      principals,
      openToTeam: change.isOpen,
      expectedStateToken,
      // Opening a page to the team, or closing it, isn't meant to let anybody else in.
      ...(openToOrganization && { openToOrganization: false }),
    };
  }
  const key = principalKeyOf(change.principal);
  const others = principals.filter((principal) => principalKeyOf(principal) !== key);
  const isListed = others.length < principals.length;
  if (isListed === (change.kind === 'add')) return null;
  return {
    principals: change.kind === 'add' ? [...principals, change.principal] : others,
    openToTeam,
    expectedStateToken,
    ...(openToOrganization && { openToOrganization }),
  };
}

/** Whether both let the same people see the page. */
export const hasSamePeople = (one: CanvasShareAccess, other: CanvasShareAccess): boolean =>
  new Set([...one.principals, ...other.principals].map(principalKeyOf)).size === one.principals.length &&
  one.principals.length === other.principals.length;
