import { type Collision, type CollisionDetection, closestCenter, pointerWithin } from '@dnd-kit/core';
import { type DragKind, SidebarDragItem } from './dragItem.ts';

/** Measures that are taken when the drag of a row begins below pinned tiles. */
export interface GapMetrics {
  rowTop: number;
  lastPinRowBottom: number;
}

const GAP_MARGIN_PX = 24;

const accepted: Partial<Record<DragKind, readonly DragKind[]>> = {
  agent: ['pin-grid', 'section-body'],
  'pinned-tile': ['pin-grid', 'agent-list', 'section-body'],
  section: ['section'],
};

export const sidebarCollisionDetection =
  (gap: GapMetrics | null): CollisionDetection =>
  (all) => {
    const dragged = SidebarDragItem.read(all.active.data.current);
    if (!dragged) return [];
    const kindOf = ({ data }: { data: { current: unknown } }) => SidebarDragItem.read(data.current)?.kind;
    const fitting = all.droppableContainers.filter((target) =>
      accepted[dragged.kind]?.some((kind) => kind === kindOf(target)),
    );
    const hasSections = fitting.some((target) => kindOf(target) === 'section-body');
    const candidates = {
      ...all,
      droppableContainers: fitting.filter((target) => !hasSections || kindOf(target) !== 'agent-list'),
    };
    const hits = pointerWithin(candidates);
    if (hits.length > 0) return hits;
    if (dragged.kind === 'section') return closestCenter(candidates);
    return dragged.kind === 'agent' && gap ? hitBelowPins(candidates, gap) : [];
  };

/** A row that is pulled up counts as over the pins while it is in the strip just below them. */
function hitBelowPins(
  { pointerCoordinates: pointer, droppableRects, droppableContainers }: Parameters<CollisionDetection>[0],
  { rowTop, lastPinRowBottom }: GapMetrics,
): Collision[] {
  const { dndId } = SidebarDragItem.pinGrid();
  const zone = droppableRects.get(dndId);
  if (!pointer || !zone || !droppableContainers.some(({ id }) => id === dndId)) return [];
  const tops = [rowTop, ...droppableContainers.flatMap(({ id }) => droppableRects.get(id)?.top ?? [])];
  const stripEnd = Math.min(lastPinRowBottom + GAP_MARGIN_PX, ...tops.filter((top) => top >= zone.bottom));
  const isInStrip =
    pointer.x >= zone.left && pointer.x <= zone.right && pointer.y > zone.bottom && pointer.y <= stripEnd;
  return isInStrip ? [{ id: dndId }] : [];
}
