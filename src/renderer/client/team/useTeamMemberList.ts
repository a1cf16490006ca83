import { useCallback, useSyncExternalStore } from 'react';
import type { TeamMember } from '../../../contracts/host/teams.ts';
import { shownValue } from '../../../foundation/resources/readState.ts';
import { useClient } from '../useClient.tsx';

/** The people of a team, read when first asked for. Null until then, and without a team. */
export function useTeamMemberList(teamId: number | null): readonly TeamMember[] | null {
  const { teamMembers } = useClient();
  const list = teamId === null ? null : teamMembers.snapshotsFor(String(teamId));
  const subscribe = useCallback(
    (notify: () => void) => {
      if (!list) return () => {};
      const stops = [list.subscribe(notify), teamMembers.watch(String(teamId))];
      return () => {
        for (const stop of stops) stop();
      };
    },
    [list, teamMembers, teamId],
  );
  return useSyncExternalStore(subscribe, () => (list && shownValue(list.get())) ?? null);
}
