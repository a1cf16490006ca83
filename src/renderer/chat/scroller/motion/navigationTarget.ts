import { freeAt } from '../frame/frameProposals.ts';
import type { ArrivalTarget } from '../frame/types.ts';
import type { Direction, SnapshotGeometry } from '../layout/types.ts';
import { clampScrollTop, directionOf } from '../layout/viewport.ts';
import { unknownVariant } from '../unknownVariant.ts';

type Alignment = 'start' | 'center' | 'end';

export type NavigationTarget =
  | { kind: 'bottom' }
  | { kind: 'row'; rowId: string; align: Alignment | 'nearest'; offsetPx: number }
  | { kind: 'offset'; scrollTopPx: number };

/** A target with its choices made, so that resolving it again on the way doesn't change its mind. */
export type Destination =
  | { kind: 'bottom' }
  | { kind: 'row-aligned'; rowId: string; align: Alignment; offsetPx: number }
  | { kind: 'row-edge'; rowId: string; edgeOffsetPx: number }
  | { kind: 'offset'; scrollTopPx: number; lastUserDirection: Direction };

export interface ResolvedTarget {
  kind: 'resolved';
  destination: Destination;
  targetScrollTopPx: number;
  arrivalTarget: ArrivalTarget;
}

export interface UnresolvedTarget {
  kind: 'unresolved';
  rowId: string;
}

interface RowBox {
  topPx: number;
  heightPx: number;
}

function rowBoxOf(geometry: SnapshotGeometry, rowId: string): RowBox | undefined {
  const index = geometry.indexOf(rowId);
  return index === undefined
    ? undefined
    : { topPx: geometry.offsetAt(index), heightPx: geometry.heightAt(index) };
}

function alignedScrollTop(align: Alignment, row: RowBox, viewportHeightPx: number, offsetPx: number): number {
  switch (align) {
    case 'start':
      return row.topPx + offsetPx;
    case 'center':
      return row.topPx - (viewportHeightPx - row.heightPx) / 2 + offsetPx;
    case 'end':
      return row.topPx + row.heightPx - viewportHeightPx + offsetPx;
    default:
      return unknownVariant('resolved navigation alignment', align);
  }
}

export function resolveNavigationDestination(
  destination: Destination,
  geometry: SnapshotGeometry,
): ResolvedTarget | UnresolvedTarget {
  const { viewportHeightPx } = geometry.viewport;
  const inRange = (px: number) => clampScrollTop(px, geometry.totalSizePx, viewportHeightPx);
  const resolved = (targetScrollTopPx: number, arrivalTarget: ArrivalTarget): ResolvedTarget => ({
    kind: 'resolved',
    destination,
    targetScrollTopPx,
    arrivalTarget,
  });
  switch (destination.kind) {
    case 'bottom':
      return resolved(inRange(Infinity), { kind: 'bottom' });
    case 'row-aligned':
    case 'row-edge': {
      const { rowId } = destination;
      const row = rowBoxOf(geometry, rowId);
      if (!row) return { kind: 'unresolved', rowId };
      const targetPx = inRange(
        destination.kind === 'row-edge'
          ? row.topPx - destination.edgeOffsetPx
          : alignedScrollTop(destination.align, row, viewportHeightPx, destination.offsetPx),
      );
      return resolved(targetPx, { kind: 'row', rowId, edgeOffsetPx: row.topPx - targetPx });
    }
    case 'offset':
      return resolved(
        inRange(destination.scrollTopPx),
        freeAt(destination.scrollTopPx, destination.lastUserDirection),
      );
    default:
      return unknownVariant('navigation destination', destination);
  }
}

export function resolveNavigationTarget(
  target: NavigationTarget,
  geometry: SnapshotGeometry,
): ResolvedTarget | UnresolvedTarget {
  const { scrollTopPx, viewportHeightPx } = geometry.viewport;
  const resolve = (destination: Destination) => resolveNavigationDestination(destination, geometry);
  switch (target.kind) {
    case 'bottom':
      return resolve(target);
    case 'row': {
      const { rowId, align, offsetPx } = target;
      if (align !== 'nearest') return resolve({ kind: 'row-aligned', rowId, align, offsetPx });
      const row = rowBoxOf(geometry, rowId);
      if (!row) return { kind: 'unresolved', rowId };
      const edgeOffsetPx = row.topPx - scrollTopPx;
      const belowPx = edgeOffsetPx + row.heightPx - viewportHeightPx;
      const isInsideOrCovers = (edgeOffsetPx >= 0 && belowPx <= 0) || (edgeOffsetPx <= 0 && belowPx >= 0);
      if (isInsideOrCovers) return resolve({ kind: 'row-edge', rowId, edgeOffsetPx });
      return resolve({ kind: 'row-aligned', rowId, align: belowPx > 0 ? 'end' : 'start', offsetPx });
    }
    case 'offset':
      return resolve({ ...target, lastUserDirection: directionOf(target.scrollTopPx - scrollTopPx) });
    default:
      return unknownVariant('navigation target', target);
  }
}
