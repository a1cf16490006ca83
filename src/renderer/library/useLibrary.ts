import { type RefObject, useEffect, useMemo } from 'react';
import type { LibraryDoc, LibraryPage } from '../../contracts/host/library.ts';
import type { PageReference } from '../../contracts/host/pages.ts';
import type { CloudAgentLaunch } from '../client/cloud-agents/codingAgentRows.ts';
import { useExposedGate, useFeatureGate } from '../client/experiments/featureGates.ts';
import {
  useLibraryDocs,
  useLibraryTeamPages,
  useReferencedPages,
} from '../client/library/useLibraryPages.ts';
import { shownValueOf } from '../client/reads/readView.tsx';
import { type AgentRow, isServerHosted } from '../client/roster/agentRow.ts';
import { isTeamBotSurface } from '../client/team/teamBotRules.ts';
import { useClient } from '../client/useClient.tsx';
import { mergeLibraryItems, pageItem, pinnedItemsOf, withoutRepeats } from './items.ts';
import { useLibraryMedia } from './media/useLibraryMedia.ts';
import { runsOfPinnedApps, useLibraryApps } from './sites/libraryApps.ts';
import { useLibraryRowPins } from './useRowPins.ts';

const noRefs: readonly PageReference[] = [];
const noPages: readonly LibraryPage[] = [];
const noDocs: readonly LibraryDoc[] = [];
const noLaunches: readonly CloudAgentLaunch[] = [];

/** Nothing reports which documents a Bot in the box has touched, so its list is read again whenever it has written. */
function useDocsOfBoxBot(agent: AgentRow, newestEntryId: string | undefined): void {
  const { libraryDocs } = useClient();
  const isInBox = !isServerHosted(agent);
  useEffect(() => {
    if (isInBox && newestEntryId !== undefined) libraryDocs.noteWritten(agent.id);
  }, [libraryDocs, agent.id, isInBox, newestEntryId]);
}

/** All that a Bot's library shows. What isn't shown isn't read. */
export function useLibrary(agent: AgentRow, container: RefObject<HTMLElement | null>, isWhole: boolean) {
  const bot = { agentId: agent.id };
  const media = useLibraryMedia(agent.id);
  const pins = useLibraryRowPins(agent.id, container, isWhole);
  const hasPages = useExposedGate('orvo_bot_library_pages');
  const hasDocs = useExposedGate('orvo_bot_library_external_docs_ui', { isExposed: isWhole }) && isWhole;

  const { pinned } = pins;
  const pageRefs = useMemo(() => {
    if (!hasPages) return noRefs;
    return [...media.pageRefs, ...pinned.flatMap((pin) => (pin.kind === 'page' ? [pin.page] : []))];
  }, [hasPages, media.pageRefs, pinned]);
  const referred = useReferencedPages(pageRefs, useFeatureGate('orvo_bot_documents_ui'));
  const pages = shownValueOf(referred.pages) ?? noPages;
  const { isPending: arePagesLoading, deleted } = referred;

  useDocsOfBoxBot(agent, media.newestEntryId);
  const docsRead = useLibraryDocs(hasDocs ? bot : null);
  const docs = shownValueOf(docsRead) ?? noDocs;
  const teamRead = useLibraryTeamPages(isWhole && hasPages && isTeamBotSurface(agent) ? bot : null);
  const teamPages = shownValueOf(teamRead) ?? noPages;

  const launches = useMemo(() => {
    if (!isWhole) return noLaunches;
    const known = new Set(media.launches.map(({ bcId }) => bcId));
    const others = new Set(runsOfPinnedApps(pinned)).difference(known);
    return [...media.launches, ...[...others].map((bcId) => ({ bcId, title: '', launchedAtMs: null }))];
  }, [isWhole, media.launches, pinned]);
  const apps = useLibraryApps(launches);
  const items = useMemo(() => {
    const hidden = { pages: arePagesLoading ? pageRefs : [...pages, ...deleted], docs };
    return mergeLibraryItems({
      pages,
      media: withoutRepeats(media.items, hidden),
      docs,
      apps,
      visuals: isWhole ? media.visuals : [],
    });
  }, [pages, deleted, arePagesLoading, pageRefs, docs, apps, media.items, media.visuals, isWhole]);
  const pinnedItems = useMemo(() => pinnedItemsOf(pinned, items), [pinned, items]);
  const teamItems = useMemo(() => teamPages.map(pageItem), [teamPages]);
  return {
    media,
    pins,
    items,
    pinnedItems,
    teamItems,
    arePagesLoading,
    hasPages,
    hasApps: apps.length > 0,
    reads: { pages: referred.pages, docs: docsRead, teamPages: teamRead },
  };
}
