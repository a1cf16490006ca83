import { createDeadlineSlot, type DeadlineSlot } from '../deadlineSlot.ts';
import type { ScrollerEnvironment } from '../environment.ts';
import type { Snapshot, SnapshotGeometry, Viewport } from '../layout/types.ts';
import { isPinned } from '../layout/viewport.ts';

type MountedRows = { has(rowId: string): boolean };

function isCovered(
  geometry: SnapshotGeometry,
  mounted: MountedRows,
  topPx: number,
  bottomPx: number,
): boolean {
  return geometry.rows
    .slice(geometry.indexAtOffset(topPx), geometry.indexAtOffset(bottomPx) + 1)
    .every((row) => mounted.has(row.rowId));
}

/** A viewport that grows at the end makes the browser pull the scroll top up. That is not the reader leaving. */
export class GrowClampScroll {
  readonly #owed: DeadlineSlot;
  readonly #commit: () => void;

  constructor(env: ScrollerEnvironment, commit: () => void) {
    this.#owed = createDeadlineSlot(env);
    this.#commit = commit;
  }

  /** Answers whether a commit is now owed in place of handling the scroll. */
  owe(
    { geometry }: Snapshot,
    mounted: MountedRows,
    observed: Omit<Viewport, 'mode'>,
    deltaPx: number,
    isIdle: () => boolean,
  ): boolean {
    const bottomPx = observed.scrollTopPx + observed.viewportHeightPx;
    const isClamp =
      isPinned(geometry) &&
      observed.viewportHeightPx > geometry.viewport.viewportHeightPx &&
      deltaPx < 0 &&
      geometry.totalSizePx - bottomPx <= 1 &&
      isIdle() &&
      isCovered(geometry, mounted, observed.scrollTopPx, Math.min(bottomPx, geometry.totalSizePx));
    if (isClamp && !this.#owed.isArmed) this.#owed.arm(0, this.#commit);
    return isClamp;
  }

  cancel(): void {
    this.#owed.cancel();
  }
}
