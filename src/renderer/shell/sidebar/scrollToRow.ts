import { layoutSidebarRows, type SidebarLayoutInput, type Viewport } from './rowLayout.ts';

/** The least scrolling that shows the whole row; null when it is in view. */
function nearestScrollTop(
  { rowTopPx, rowHeightPx }: { rowTopPx: number; rowHeightPx: number },
  { scrollTopPx, viewportPx }: Omit<Viewport, 'leadingOffsetPx'>,
): number | null {
  if (rowTopPx < scrollTopPx) return rowTopPx;
  const least = Math.min(rowTopPx, rowTopPx + rowHeightPx - viewportPx);
  return least > scrollTopPx ? least : null;
}

export interface ScrollTarget {
  /** Folded section that holds the row, to be unfolded first. */
  expandSectionId: string | null;
  scrollTopPx: number | null;
}

export function scrollTargetForAgent(
  input: SidebarLayoutInput & Viewport & { agentId: string },
): ScrollTarget {
  const { agentId, isRail } = input;
  const home = input.sections.find(({ agents }) => agents.some(({ id }) => id === agentId));
  const expandSectionId = home?.isCollapsed && !isRail ? home.id : null;
  const sections = input.sections.map((section) =>
    section.id === expandSectionId ? { ...section, isCollapsed: false } : section,
  );
  let rowTopPx = input.leadingOffsetPx;
  for (const entry of layoutSidebarRows({ ...input, sections })) {
    if (entry.agentId === agentId)
      return {
        expandSectionId,
        scrollTopPx: nearestScrollTop({ rowTopPx, rowHeightPx: entry.pitchPx }, input),
      };
    rowTopPx += entry.pitchPx;
  }
  return { expandSectionId: null, scrollTopPx: null };
}
