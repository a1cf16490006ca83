import { useTeamMemberList } from '../../client/team/useTeamMemberList.ts';

/** Under which number a team, and what it has published, knows the user. */
export const useOwnUserId = (teamId: number | undefined): number | undefined =>
  useTeamMemberList(teamId ?? null)?.find(({ isViewer }) => isViewer)?.userId;
