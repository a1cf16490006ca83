import { type RefObject, useEffect, useEffectEvent, useLayoutEffect, useMemo, useRef, useState } from 'react';
import { structuralEquals } from '../../../../foundation/resources/structuralEquals.ts';
import { useClient } from '../../../client/useClient.tsx';
import { prefersReducedMotion } from '../../../platform/motion/reducedMotion.ts';
import {
  computeVisibleRowRange,
  countOffscreenMarks,
  layoutSidebarRows,
  type RowRange,
  type SidebarLayoutEntry,
  type SidebarRowMetrics,
  type Viewport,
} from '../rowLayout.ts';
import { scrollTargetForAgent } from '../scrollToRow.ts';
import type { ListedSection } from './sidebarContents.ts';

const OVERSCAN_ROWS = 8;
/** For a list that hasn't been laid out yet: it is hardly lower than the window. */
const assumedViewportPx = () => window.innerHeight;

/** From the top of each row that shows to the top of the next. */
function pitchesOf(entries: readonly SidebarLayoutEntry[]) {
  const rowPitchesPx: number[] = [];
  let insetPx = 0;
  for (const { agentId, foldedSectionId, pitchPx } of entries) {
    if (agentId !== undefined && foldedSectionId === undefined) rowPitchesPx.push(pitchPx);
    else if (rowPitchesPx.length === 0) insetPx += pitchPx;
    else rowPitchesPx[rowPitchesPx.length - 1]! += pitchPx;
  }
  return { rowPitchesPx, insetPx };
}

interface RowWindowInput {
  scroller: RefObject<HTMLElement | null>;
  sections: readonly ListedSection[];
  isRail: boolean;
  metrics: SidebarRowMetrics;
}

/** Which rows of the sections to draw. `sectionsElement` goes around the sections; indexes count `rows`. */
export function useRowWindow({ scroller, sections, isRail, metrics }: RowWindowInput) {
  const { uiState } = useClient();
  const sectionsElement = useRef<HTMLDivElement>(null);
  const rows = useMemo(
    () => sections.flatMap(({ isCollapsed, agents }) => (isCollapsed ? [] : agents)),
    [sections],
  );
  const { rowPitchesPx, insetPx } = useMemo(
    () => pitchesOf(layoutSidebarRows({ sections, isRail, metrics })),
    [sections, isRail, metrics],
  );
  const [viewport, setViewport] = useState<Viewport>(() => ({
    leadingOffsetPx: 0,
    scrollTopPx: 0,
    viewportPx: assumedViewportPx(),
  }));
  const visibleIn = ({ leadingOffsetPx, ...seen }: Viewport): RowRange =>
    computeVisibleRowRange({
      ...seen,
      leadingOffsetPx: leadingOffsetPx + insetPx,
      rowPitchesPx,
      overscanRows: 0,
    });
  const visible = visibleIn(viewport);

  const readViewport = (): Viewport => ({
    leadingOffsetPx: sectionsElement.current?.offsetTop ?? 0,
    scrollTopPx: scroller.current?.scrollTop ?? 0,
    viewportPx: scroller.current?.clientHeight || assumedViewportPx(),
  });
  const measure = useEffectEvent(() => {
    const next = readViewport();
    if (!structuralEquals(visibleIn(next), visible)) setViewport(next);
  });
  /** A list that gets shorter may scroll back. Otherwise nothing has moved, and measuring would take a layout. */
  const measureIfScrolled = useEffectEvent(() => {
    if (viewport.scrollTopPx > 0) measure();
  });
  // oxlint-disable-next-line react/set-state-in-effect -- The rows are chosen by the laid-out list, before it is painted.
  useLayoutEffect(() => measureIfScrolled(), [rowPitchesPx, insetPx]);
  useEffect(() => {
    const element = scroller.current!;
    const onChange = () => measure();
    const sizes = new ResizeObserver(onChange);
    for (const box of [element, ...element.children]) sizes.observe(box);
    element.addEventListener('scroll', onChange, { passive: true });
    return () => {
      sizes.disconnect();
      element.removeEventListener('scroll', onChange);
    };
  }, [scroller]);

  /** A row in a folded section is left alone, unless `unfolds` is given. */
  function scrollRowIntoView(agentId: string, { unfolds }: { unfolds: boolean }) {
    const { expandSectionId, scrollTopPx } = scrollTargetForAgent({
      sections,
      isRail,
      metrics,
      agentId,
      ...readViewport(),
    });
    if (expandSectionId !== null && !unfolds) return;
    if (expandSectionId !== null) uiState.setSectionCollapsed(expandSectionId, false);
    if (scrollTopPx === null) return;
    const scroll = () =>
      scroller.current?.scrollTo({
        top: scrollTopPx,
        behavior: prefersReducedMotion() ? 'instant' : 'smooth',
      });
    // The unfolded rows have to be there first.
    if (expandSectionId === null) scroll();
    else requestAnimationFrame(scroll);
  }

  return {
    sectionsElement,
    rows,
    drawn: {
      start: Math.max(0, visible.start - OVERSCAN_ROWS),
      end: Math.min(rows.length, visible.end + OVERSCAN_ROWS),
    },
    marks: countOffscreenMarks(rows, { visibleStart: visible.start, visibleEnd: visible.end }),
    scrollRowIntoView,
  };
}
