import { useTeamMemberList } from '../../client/team/useTeamMemberList.ts';

/** The user's id in a team, and in what the team has published. */
export const useOwnUserId = (teamId: number | undefined): number | undefined =>
  useTeamMemberList(teamId ?? null)?.find(({ isViewer }) => isViewer)?.userId;
