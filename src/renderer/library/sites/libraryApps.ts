import { useMemo } from 'react';
import type { PublishProposal } from '../../../contracts/coordinator/cloudAgents.ts';
import type { LibraryPin } from '../../../contracts/host/libraryPin.ts';
import type { CellView } from '../../../foundation/resources/cell.ts';
import { shownValue } from '../../../foundation/resources/readState.ts';
import type { CloudAgentLaunch } from '../../client/cloud-agents/codingAgentRows.ts';
import type { PublishedApps } from '../../client/cloud-agents/publishedApps.ts';
import { useClient } from '../../client/useClient.tsx';
import { useStoreSelector } from '../../platform/stores/useStoreSelector.ts';

/** A web app that a coding run has built for the Bot, and that is online. */
export interface LibraryApp {
  key: string;
  bcId: string;
  timestampMs: number | null;
  url: string;
  proposal: PublishProposal;
}

const appsOf = (proposals: readonly PublishProposal[], timestampMs: number | null): LibraryApp[] => {
  // The newest proposal of an app says what it is now.
  const bySlug = new Map<string, PublishProposal>();
  for (const proposal of proposals)
    if (proposal.status === 'published' && !bySlug.has(proposal.slug)) bySlug.set(proposal.slug, proposal);
  return [...bySlug.values()].flatMap((proposal) => {
    const { bcId, slug, url, publish } = proposal;
    if (!url || publish?.unpublished) return [];
    return [{ key: `app:${bcId}/${slug}`, bcId, timestampMs, url, proposal }];
  });
};

/** The runs whose apps are pinned. They may lie too far back in the conversation to be loaded. */
export const runsOfPinnedApps = (pins: readonly LibraryPin[]): string[] =>
  pins.flatMap((pin) => (pin.kind === 'app' ? (/^app:([^/]+)\//.exec(pin.key)?.[1] ?? []) : []));

/** The apps of many runs in one store. */
function createAppsView(
  publish: PublishedApps,
  launches: readonly CloudAgentLaunch[],
): CellView<readonly LibraryApp[]> {
  const cells = launches.map(({ bcId, launchedAtMs }) => ({ launchedAtMs, cell: publish.watch(bcId) }));
  return {
    get: () =>
      cells.flatMap(({ launchedAtMs, cell }) => {
        const list = shownValue(cell.get());
        return list?.kind === 'listed' ? appsOf(list.proposals, launchedAtMs) : [];
      }),
    subscribe(fn) {
      const stops = cells.map(({ cell }) => cell.subscribe(fn));
      return () => stops.forEach((stop) => stop());
    },
  };
}

export function useLibraryApps(launches: readonly CloudAgentLaunch[]): readonly LibraryApp[] {
  const { publish } = useClient().cloudAgents;
  const apps = useMemo(() => createAppsView(publish, launches), [publish, launches]);
  return useStoreSelector(apps, (found) => found);
}
