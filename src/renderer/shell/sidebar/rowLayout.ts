import { clamp } from '../../../foundation/clamp.ts';

export interface SidebarRowMetrics {
  rowPx: number;
  rowGapPx: number;
  sectionGapPx: number;
  headerPx: number;
  rowsPaddingTopPx: number;
  emptySectionBodyPx: number;
  railDividerPx: number;
}

export interface LayoutSection {
  id: string;
  isCollapsed: boolean;
  agents: readonly { id: string; extraPx?: number }[];
}

export interface SidebarLayoutInput {
  sections: readonly LayoutSection[];
  isRail: boolean;
  metrics: SidebarRowMetrics;
}

/** A spacer, or with an `agentId` a row. The rows of a folded section keep their place and take no room. */
export interface SidebarLayoutEntry {
  pitchPx: number;
  agentId?: string;
  foldedSectionId?: string;
}

export function layoutSidebarRows({ sections, isRail, metrics }: SidebarLayoutInput): SidebarLayoutEntry[] {
  const entries: SidebarLayoutEntry[] = [];
  const space = (pitchPx: number) => entries.push({ pitchPx });
  const shown = isRail ? sections.filter(({ isCollapsed }) => !isCollapsed) : sections;
  for (const [place, { id, isCollapsed, agents }] of shown.entries()) {
    if (place > 0) space(metrics.sectionGapPx);
    if (isRail) {
      if (place > 0) space(metrics.railDividerPx);
      if (place > 0 && agents.length > 0) space(metrics.rowGapPx);
    } else {
      space(metrics.headerPx);
      if (isCollapsed) {
        for (const agent of agents) entries.push({ agentId: agent.id, pitchPx: 0, foldedSectionId: id });
        continue;
      }
      space(metrics.rowsPaddingTopPx);
      if (agents.length === 0) space(metrics.emptySectionBodyPx);
    }
    for (const [index, agent] of agents.entries()) {
      if (index > 0) space(metrics.rowGapPx);
      entries.push({ agentId: agent.id, pitchPx: metrics.rowPx + (agent.extraPx ?? 0) });
    }
  }
  return entries;
}

export interface Viewport {
  /** Distance from the top of the scrolled content to the first row. */
  leadingOffsetPx: number;
  scrollTopPx: number;
  viewportPx: number;
}

/** The rows from `start` up to, not including, `end`. */
export interface RowRange {
  start: number;
  end: number;
}

export function computeVisibleRowRange({
  rowPitchesPx,
  leadingOffsetPx,
  scrollTopPx,
  viewportPx,
  overscanRows,
}: Viewport & { rowPitchesPx: readonly number[]; overscanRows: number }): RowRange {
  const count = rowPitchesPx.length;
  const top = scrollTopPx - leadingOffsetPx;
  let [first, last, y] = [count, -1, 0];
  for (let index = 0; index < count; index++) {
    const pitch = rowPitchesPx[index] ?? 0;
    if (first === count && y + pitch > top) first = index;
    if (y <= top + viewportPx) last = index;
    y += pitch;
  }
  const start = clamp(first - overscanRows, 0, Math.max(0, count - 1));
  return { start, end: clamp(last + 1 + overscanRows, start, count) };
}

export type OffscreenMarks = Record<'above' | 'below', { count: number; nearestRowIndex: number } | null>;

export function countOffscreenMarks(
  entries: readonly { weight: number }[],
  { visibleStart, visibleEnd }: { visibleStart: number; visibleEnd: number },
): OffscreenMarks {
  const marks: OffscreenMarks = { above: null, below: null };
  for (const [index, { weight }] of entries.entries()) {
    if (weight <= 0) continue;
    if (index < visibleStart)
      marks.above = { count: (marks.above?.count ?? 0) + weight, nearestRowIndex: index };
    if (index >= visibleEnd) (marks.below ??= { count: 0, nearestRowIndex: index }).count += weight;
  }
  return marks;
}
