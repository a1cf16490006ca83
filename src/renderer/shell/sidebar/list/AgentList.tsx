import { type CSSProperties, use, useEffect, useEffectEvent, useMemo, useRef, useState } from 'react';
import { taskOfSession } from '../../../../foundation/model/bots/sessionIds.ts';
import { useLauncherState } from '../../../client/launcher/useLauncher.ts';
import { useClient } from '../../../client/useClient.tsx';
import { useTexts } from '../../../platform/messages/useTranslate.ts';
import { useStore, useStoreSelector } from '../../../platform/stores/useStoreSelector.ts';
import { useNowMs } from '../../../platform/timing/useNowMs.ts';
import { PinGrid } from '../drag/PinGrid.tsx';
import { SidebarAgentListZone } from '../drag/DropZones.tsx';
import { text } from '../sections/messages.ts';
import { type RowPlace, SidebarAgentRow } from '../row/SidebarAgentRow.tsx';
import type { SidebarRowMetrics } from '../rowLayout.ts';
import { useSidebarInteraction } from '../sidebarContext.ts';
import { SidebarCreatingRow } from '../StateRows.tsx';
import { SidebarThreads, ThreadsUnderBot, useHasSidebarThreads } from '../threads/lazyThreads.tsx';
import { CycleCursorContext } from '../useSidebarOrder.ts';
import './list.css';
import { ListStatus } from './ListStatus.tsx';
import { OffscreenMarkButtons } from './OffscreenMarkButtons.tsx';
import {
  DroppableSection,
  HiddenBotsSection,
  SectionLabel,
  sectionNameOf,
  UserSectionHeader,
} from '../sections/Sections.tsx';
import type { ListedSection, SidebarContents } from './sidebarContents.ts';
import { useFocusKeptInList } from './useFocusKeptInList.ts';
import { useListInput } from './useListInput.ts';
import { useRowKeys } from './useRowKeys.ts';
import { useRowWindow } from './useRowWindow.ts';
import { useSelectedRowInView } from './useSelectedRowInView.ts';
import { heightOf, SidebarVirtualRows, virtualItemsOf } from './VirtualRows.tsx';

/** Must match `list.css`. */
const METRICS: SidebarRowMetrics = {
  rowPx: 56,
  rowGapPx: 2,
  sectionGapPx: 12,
  headerPx: 28,
  rowsPaddingTopPx: 0,
  emptySectionBodyPx: 32,
  railDividerPx: 1,
};
const RAIL_ROW_PX = 48;

export function AgentList({ contents, isRail }: { contents: SidebarContents; isRail: boolean }) {
  const { pinnedIds, sections, isFlat, hiddenIds, sidebarOrder, threadRows, currentAgentId } = contents;
  const texts = useTexts();
  const nowMs = useNowMs();
  const hasThreads = useHasSidebarThreads();
  const scroller = useRef<HTMLDivElement>(null);
  const [isHiddenFolded, setIsHiddenFolded] = useState(true);
  const { phase, pending } = useLauncherState();
  const creating = pending?.name ?? null;
  /** The new Bot's own row is then the marked one. */
  const isNewBotShown = creating !== null && phase !== 'closed';
  const isBoardOpen = useStore(useClient().tasksView.snapshots) === 'board';
  // An open thread has a row of its own, except in the rail.
  const isThreadCurrent = useStoreSelector(
    useClient().selection.snapshots,
    ({ currentSessionId }) => hasThreads && !isRail && taskOfSession(currentSessionId) !== null,
  );
  const isDragActive = useSidebarInteraction(({ dragged }) => dragged !== null);
  const focusedId = useSidebarInteraction((state) => state.focusedId);
  const hasHeaders = !isFlat || pinnedIds.length > 0;
  const metrics = useMemo(
    () => ({ ...METRICS, ...(isRail && { rowPx: RAIL_ROW_PX }), ...(!hasHeaders && { headerPx: 0 }) }),
    [isRail, hasHeaders],
  );
  const { sectionsElement, rows, drawn, marks, scrollRowIntoView } = useRowWindow({
    scroller,
    sections,
    isRail,
    metrics,
  });
  const cycleCursorAgentId = use(CycleCursorContext);
  const keysOf = useRowKeys(sidebarOrder);
  const input = useListInput(sidebarOrder);
  useFocusKeptInList(scroller, sidebarOrder);
  useSelectedRowInView(scroller);

  const reveal = useEffectEvent((agentId: string, unfolds: boolean) =>
    pinnedIds.includes(agentId)
      ? scroller.current
          ?.querySelector(`[data-pin-slot-id="${CSS.escape(agentId)}"]`)
          ?.scrollIntoView({ block: 'nearest' })
      : scrollRowIntoView(agentId, { unfolds }),
  );
  const inSightId = cycleCursorAgentId ?? currentAgentId;
  const lastOpenId = useRef<string | null>(null);
  /** Whether the user has turned to the list since the row was brought into sight. */
  const hasTurned = useRef(false);
  const noteTurned = () => {
    hasTurned.current = true;
  };
  useEffect(() => {
    // A folded section opens for a Bot that the user goes to, not for the one that a start brings back.
    const hasGoneThere =
      currentAgentId !== null && lastOpenId.current !== null && lastOpenId.current !== currentAgentId;
    lastOpenId.current = currentAgentId ?? lastOpenId.current;
    hasTurned.current = false;
    if (inSightId !== null) reveal(inSightId, hasGoneThere);
  }, [inSightId, currentAgentId]);
  const revealAgain = useEffectEvent(() => inSightId !== null && reveal(inSightId, false));
  useEffect(() => {
    // The row of a Bot that was being made stood above the others, which have moved up. Whoever has gone on through the
    // list meanwhile keeps their place.
    if (creating === null && !hasTurned.current) revealAgain();
  }, [creating]);

  // Tab stops at one row. It, its neighbours and both ends stay in the document, for the keys to go there.
  const tabStopId =
    [focusedId, currentAgentId].find((id) => id !== null && sidebarOrder.includes(id)) ?? sidebarOrder[0];
  const tabStop = rows.findIndex(({ id }) => id === tabStopId);
  const inWindow = Array.from(
    { length: Math.max(0, drawn.end - drawn.start) },
    (_, index) => drawn.start + index,
  );
  const indexes = [...new Set([0, tabStop - 1, tabStop, tabStop + 1, ...inWindow, rows.length - 1])].toSorted(
    (a, b) => a - b,
  );

  const rowsAt = (place: RowPlace) => (agentId: string) => (
    <SidebarAgentRow
      agentId={agentId}
      place={place}
      isCurrent={agentId === currentAgentId && !isNewBotShown && !isBoardOpen && !isThreadCurrent}
      isTabStop={agentId === tabStopId || place === 'hidden'}
      isUnderCursor={agentId === cycleCursorAgentId}
      keys={keysOf(agentId)}
      nowMs={nowMs}
    />
  );
  const threadsOf = (agentId: string) => {
    const under = threadRows.get(agentId);
    return under && <ThreadsUnderBot key={agentId} agentId={agentId} {...under} />;
  };
  const pitchPx = metrics.rowPx + metrics.rowGapPx;

  function bodyOf({ agents, isCollapsed }: ListedSection, label: string) {
    const [first] = agents;
    if (isCollapsed) return null;
    if (!first) return !isRail && <div className="tamb-agents-list__empty">{texts.say(text.empty)}</div>;
    const offset = rows.indexOf(first);
    const own = indexes.map((index) => index - offset).filter((index) => index >= 0 && index < agents.length);
    return (
      <div role="list" aria-label={label} style={{ height: heightOf(agents, pitchPx) - metrics.rowGapPx }}>
        <SidebarVirtualRows
          items={virtualItemsOf(agents, own, pitchPx)}
          setSize={agents.length}
          renderAgent={rowsAt('listed')}
          renderThreads={threadsOf}
        />
      </div>
    );
  }

  return (
    <div
      className="tamb-agents-list"
      style={{ '--tamb-row-height': `${metrics.rowPx}px` } as CSSProperties}
      onWheel={noteTurned}
      onPointerDown={noteTurned}
    >
      <div ref={scroller} className="tamb-agents-sidebar__list" tabIndex={-1} {...input}>
        <div className="tamb-agents-list__content">
          {creating !== null && <SidebarCreatingRow name={creating} />}
          <PinGrid pinnedIds={pinnedIds} renderAgent={rowsAt('pinned')}>
            {pinnedIds.map(threadsOf)}
          </PinGrid>
          {hasThreads && !isRail && <SidebarThreads />}
          <SidebarAgentListZone ref={sectionsElement} isDragActive={isDragActive}>
            {sections.map((section) => {
              if (isRail && section.isCollapsed) return null;
              const label = isFlat ? texts.say(text.bots) : sectionNameOf(section, texts);
              return isFlat ? (
                <div key={section.id} className="tamb-agents-list__section">
                  {hasHeaders && <SectionLabel>{label}</SectionLabel>}
                  {bodyOf(section, label)}
                </div>
              ) : (
                <DroppableSection key={section.id} id={section.id} label={label}>
                  {!isRail && <UserSectionHeader section={section} />}
                  {bodyOf(section, label)}
                </DroppableSection>
              );
            })}
          </SidebarAgentListZone>
          {hiddenIds.length > 0 && !isRail && (
            <HiddenBotsSection
              agentIds={hiddenIds}
              isDragActive={isDragActive}
              isFolded={isHiddenFolded}
              renderAgent={rowsAt('hidden')}
              onToggleFolded={() => setIsHiddenFolded(!isHiddenFolded)}
            />
          )}
          {creating === null && <ListStatus agents={contents.agents} hasHidden={hiddenIds.length > 0} />}
        </div>
      </div>
      {!isDragActive && (
        <OffscreenMarkButtons
          marks={marks}
          isRail={isRail}
          onGoTo={(index) => rows[index] && scrollRowIntoView(rows[index].id, { unfolds: true })}
        />
      )}
    </div>
  );
}
