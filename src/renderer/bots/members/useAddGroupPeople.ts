import type { TeamMember } from '../../../contracts/host/teams.ts';
import { useAction } from '../../client/actions/useAction.ts';
import type { AgentRow } from '../../client/roster/agentRow.ts';
import { reasonOf } from '../../client/roster/writeFailures.ts';
import { useTeamMemberList } from '../../client/team/useTeamMemberList.ts';
import { useClient } from '../../client/useClient.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { text } from './messages.ts';

export function useFailureNotice(failure: unknown): string | null {
  const say = useTranslate();
  return failure ? (reasonOf(failure).description ?? say(text.checkConnection)) : null;
}

export function useAddGroupPeople({ id, teamId, people = [] }: AgentRow) {
  const { dispatch, isPending, failure } = useAction(useClient().roster.addGroupPeople);
  const members = useTeamMemberList(teamId ?? null) ?? [];
  const isNew = (member: TeamMember) =>
    !member.isViewer && !people.some(({ userId }) => userId === member.userId);
  const candidates = members.filter(isNew);
  return {
    candidates,
    present: members.filter((member) => !isNew(member)),
    showAddRow: candidates.length > 0,
    isPending,
    notice: useFailureNotice(failure),
    addPerson: (userId: number) => dispatch({ id, userIds: [userId] }),
  };
}
