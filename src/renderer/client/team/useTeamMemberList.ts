import { use, useCallback, useSyncExternalStore } from 'react';
import { shownValue } from '../../../foundation/resources/readState.ts';
import type { KeyedResource } from '../reads/keyedResource.ts';
import { ReadEnvironmentContext } from '../reads/readEnvironment.ts';
import { useClient } from '../useClient.tsx';

/** The people of a team, read when first asked for. Null until then, and without a team. */
export const useTeamMemberList = (teamId: number | null) => useTeamList(useClient().teamMembers, teamId);

export const useTeamGroupList = (teamId: number | null) => useTeamList(useClient().teamGroups, teamId);

function useTeamList<List>(
  lists: Pick<KeyedResource<List>, 'snapshotsFor' | 'watch' | 'reread'>,
  teamId: number | null,
): List | null {
  const { rereading } = use(ReadEnvironmentContext);
  const list = teamId === null ? null : lists.snapshotsFor(String(teamId));
  const subscribe = useCallback(
    (notify: () => void) => {
      if (!list) return () => {};
      const key = String(teamId);
      // A list that couldn't be read would look like a team without people.
      const follow = rereading?.rereadSubscriber(list, () => void lists.reread(key)) ?? list.subscribe;
      const stops = [follow(notify), lists.watch(key)];
      return () => {
        for (const stop of stops) stop();
      };
    },
    [list, lists, teamId, rereading],
  );
  return useSyncExternalStore(subscribe, () => (list && shownValue(list.get())) ?? null);
}
