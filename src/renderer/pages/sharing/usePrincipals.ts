import type { CanvasShareAccess, CanvasSharePrincipal } from '../../../contracts/host/pages.ts';
import { useTeamGroupList, useTeamMemberList } from '../../client/team/useTeamMemberList.ts';
import { useTeamName, useWorkingTeamId } from '../../client/team/useTeams.ts';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { text } from './messages.ts';
import { principalKeyOf } from './planAccess.ts';

/** Somebody who can be on a page's list, with the name that people know. */
export interface KnownPrincipal {
  principal: CanvasSharePrincipal;
  name: string;
  detail: string;
}

/** Who is on the list, and whom the user may add. Null while the team's people aren't known yet. */
export function usePrincipals(access: CanvasShareAccess) {
  const say = useTranslate();
  const workingTeamId = useWorkingTeamId();
  const teamId = access.owningTeamId ?? workingTeamId;
  const teamName = useTeamName(teamId);
  const members = useTeamMemberList(teamId);
  const groups = useTeamGroupList(teamId);
  const isLoading = teamId !== null && (members === null || groups === null);

  const known: KnownPrincipal[] = [
    ...(members ?? []).flatMap(({ userId, displayName, email, isViewer }) =>
      isViewer
        ? []
        : {
            principal: { kind: 'user', userId } as const,
            name: displayName.trim() || email,
            detail: displayName.trim() ? email : '',
          },
    ),
    ...(groups ?? []).map(({ id, name, memberCount }) => ({
      principal: { kind: 'group', groupId: id } as const,
      name,
      detail: say(text.groupSize, { count: memberCount }),
    })),
  ];
  const byKey = new Map(known.map((one) => [principalKeyOf(one.principal), one]));
  const unknownNames = {
    user: text.unknownPerson,
    group: text.unknownGroup,
    team: text.unknownTeam,
  } as const;
  const listed = access.principals.map((principal): KnownPrincipal => {
    const found = byKey.get(principalKeyOf(principal));
    if (found) return found;
    const isOwnTeam = principal.kind === 'team' && principal.teamId === teamId && teamName !== null;
    return {
      principal,
      name: isOwnTeam ? teamName : say(unknownNames[principal.kind]),
      detail: principal.kind === 'team' ? say(text.everybodyInTeam) : '',
    };
  });
  const listedKeys = new Set(access.principals.map(principalKeyOf));
  return {
    teamId,
    isLoading,
    listed,
    candidates: known.filter((one) => !listedKeys.has(principalKeyOf(one.principal))),
  };
}
