import { useMemo } from 'react';
import { agentDisplayName } from '../../../foundation/model/bots/agentDisplayName.ts';
import { useSteadyOrder } from '../../../foundation/page/useSteadyOrder.ts';
import type { PaletteCommand } from '../../client/paletteCommand.ts';
import { useClient } from '../../client/useClient.tsx';
import { useTexts } from '../../platform/messages/useTranslate.ts';
import { useStore, useStoreSelector } from '../../platform/stores/useStoreSelector.ts';
import { agentsInPaletteOrder } from './agentOrder.ts';
import {
  PALETTE_SECTIONS,
  type PaletteItem,
  paletteItemKey,
  type PaletteSection,
  paletteItemSection,
} from './paletteItem.ts';
import type { RemoteSearch } from './remoteSearch.ts';
import type { CoverageNote } from './searchCoverage.ts';
import { matching } from './searchResults.ts';
import { type PaletteStep, ROOT_STEP_ID } from './paletteSteps.ts';
import { FIRST_BOTS, MOST_FOUND_BOTS, MOST_FOUND_PAGES, MOST_FOUND_PLUGINS } from './sectionLimits.ts';
import { usePageItems } from './usePageItems.ts';
import { usePluginItems } from './usePluginItems.ts';
import { useRoutineItems } from './useRoutineItems.ts';
import { useThreadItems } from './useThreadItems.ts';

export type PaletteRow =
  | PaletteItem
  | { kind: 'section'; section: PaletteSection }
  | { kind: 'coverage'; note: CoverageNote }
  | { kind: 'search-failed' };

export const isItem = (row: PaletteRow): row is PaletteItem =>
  row.kind !== 'section' && row.kind !== 'coverage' && row.kind !== 'search-failed';

export const isSelectable = (row: PaletteRow): boolean =>
  row.kind !== 'section' && !(row.kind === 'coverage' && row.note.coverage === 'recent');

export const rowKeyOf = (row: PaletteRow): string =>
  isItem(row) ? paletteItemKey(row) : row.kind === 'section' ? `section:${row.section}` : row.kind;

const commandItem = (command: PaletteCommand): PaletteItem => ({ kind: 'command', command });

/** Lists all Bots only once there is a query, so that opening the palette has to name only those that it shows. */
function useAgentItems(isFiltered: boolean): PaletteItem[] {
  const { roster, uiState } = useClient();
  const texts = useTexts();
  const rows = useSteadyOrder(
    useStoreSelector(roster.snapshots, ({ agents }) => agents.rows, Object.is),
    'id',
  );
  const pinnedIds = useStore(uiState.pinnedAgents);
  return useMemo(
    () =>
      agentsInPaletteOrder(rows, pinnedIds)
        .slice(0, isFiltered ? undefined : FIRST_BOTS)
        .map((agent) => ({
          kind: 'agent',
          agent,
          display: agentDisplayName(agent, rows, texts),
        })),
    [rows, pinnedIds, texts, isFiltered],
  );
}

export function usePaletteEntries(step: PaletteStep, query: string, remote: RemoteSearch): PaletteRow[] {
  const { roster } = useClient();
  const isRoot = step.id === ROOT_STEP_ID;
  const isFiltered = query.trim() !== '';
  const agents = useAgentItems(isFiltered);
  const threads = useThreadItems(isFiltered);
  const routines = useRoutineItems(isRoot && isFiltered);
  const plugins = usePluginItems(isRoot && isFiltered);
  const pages = usePageItems(isRoot && isFiltered);
  const local = useMemo(() => {
    if (step.resolveChildren) return step.resolveChildren(query).map(commandItem);
    const commands = matching(step.commands.map(commandItem), query);
    if (!isRoot) return commands;
    return [
      ...matching(agents, query).slice(0, MOST_FOUND_BOTS),
      ...matching(threads, query).slice(0, MOST_FOUND_BOTS),
      ...commands,
      ...matching(pages, query).slice(0, MOST_FOUND_PAGES),
      ...matching(plugins, query).slice(0, MOST_FOUND_PLUGINS),
      ...matching(routines, query).slice(0, MOST_FOUND_BOTS),
    ];
  }, [step, query, agents, threads, pages, plugins, routines, isRoot]);
  if (!isRoot) return local;

  // Until the answer comes, results of the last query stay if they still match.
  const fitting = new Set(matching(remote.items, query));
  const leadsSomewhere = (item: PaletteItem) =>
    item.kind === 'message' || item.kind === 'file'
      ? roster.agentNow(item.kind === 'file' ? item.file.agentId : item.match.agentId) !== undefined
      : fitting.has(item);
  const found = remote.items.filter(
    (item) => isFiltered && leadsSomewhere(item) && (!remote.isStale || fitting.has(item)),
  );
  const distinct = new Map([...local, ...found].map((item) => [paletteItemKey(item), item]));
  const bySection = Map.groupBy(distinct.values(), paletteItemSection);
  const rows = PALETTE_SECTIONS.flatMap((section): PaletteRow[] => {
    const items = bySection.get(section);
    return items ? [{ kind: 'section', section }, ...items] : [];
  });
  if (remote.hasFailed) return [...rows, { kind: 'search-failed' }];
  return remote.note ? [...rows, { kind: 'coverage', note: remote.note }] : rows;
}
