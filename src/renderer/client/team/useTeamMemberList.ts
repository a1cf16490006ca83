import { useCallback, useSyncExternalStore } from 'react';
import { shownValue } from '../../../foundation/resources/readState.ts';
import type { KeyedResource } from '../reads/keyedResource.ts';
import { useClient } from '../useClient.tsx';

/** The people of a team, read when first asked for. Null until then, and without a team. */
export const useTeamMemberList = (teamId: number | null) => useTeamList(useClient().teamMembers, teamId);

export const useTeamGroupList = (teamId: number | null) => useTeamList(useClient().teamGroups, teamId);

function useTeamList<List>(
  lists: Pick<KeyedResource<List>, 'snapshotsFor' | 'watch'>,
  teamId: number | null,
): List | null {
  const list = teamId === null ? null : lists.snapshotsFor(String(teamId));
  const subscribe = useCallback(
    (notify: () => void) => {
      if (!list) return () => {};
      const stops = [list.subscribe(notify), lists.watch(String(teamId))];
      return () => {
        for (const stop of stops) stop();
      };
    },
    [list, lists, teamId],
  );
  return useSyncExternalStore(subscribe, () => (list && shownValue(list.get())) ?? null);
}
