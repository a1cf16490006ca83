import { useMemo, useSyncExternalStore } from 'react';
import type { CloudAgentInfo } from '../../../contracts/coordinator/cloudAgents.ts';
import { type ReadState, shownValue } from '../../../foundation/resources/readState.ts';
import type { Client } from '../client.ts';
import { useClient } from '../useClient.tsx';

export interface CloudAgentInfos {
  /** In the order of the sorted ids. */
  infos: readonly CloudAgentInfo[];
  byId: ReadonlyMap<string, CloudAgentInfo>;
  /** Runs that don't exist, or that can't be read here. */
  absentIds: ReadonlySet<string>;
  /** No run waits for its first read. */
  isSettled: boolean;
}

const noInfos: CloudAgentInfos = { infos: [], byId: new Map(), absentIds: new Set(), isSettled: true };

function collect(reads: readonly (readonly [string, ReadState<CloudAgentInfo>])[]): CloudAgentInfos {
  const byId = new Map<string, CloudAgentInfo>();
  const absentIds = new Set<string>();
  let isSettled = true;
  for (const [id, state] of reads) {
    const info = shownValue(state);
    if (info) byId.set(id, info);
    else if (state.status === 'loading') isSettled = false;
    else if (state.status !== 'failed') absentIds.add(id);
  }
  return { infos: [...byId.values()], byId, absentIds, isSettled };
}

/** The same object for as long as no run has changed. */
export function createInfosView({ cloudAgents }: Pick<Client, 'cloudAgents'>, key: string) {
  const ids = key === '' ? [] : key.split('\0');
  let last: { states: readonly ReadState<CloudAgentInfo>[]; infos: CloudAgentInfos } | null = null;
  return {
    subscribe: (fn: () => void) => cloudAgents.subscribeInfos(ids, fn),
    get(): CloudAgentInfos {
      if (ids.length === 0) return noInfos;
      const states = ids.map((id) => cloudAgents.watchInfo(id).get());
      if (!last || states.some((state, index) => state !== last?.states[index]))
        last = { states, infos: collect(ids.map((id, index) => [id, states[index]!] as const)) };
      return last.infos;
    },
  };
}

/** Order and repetition of the ids make no difference. */
export const keyOfRuns = (bcIds: readonly string[]): string =>
  [...new Set(bcIds.filter((id) => id !== ''))].sort().join('\0');

export function useCloudAgentInfos(bcIds: readonly string[]): CloudAgentInfos {
  const client = useClient();
  const key = keyOfRuns(bcIds);
  const view = useMemo(() => createInfosView(client, key), [client, key]);
  return useSyncExternalStore(view.subscribe, view.get);
}
