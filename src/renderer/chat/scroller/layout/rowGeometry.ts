import { normalizePx } from './rowParts.ts';
import type { GeometryRow, PositionIndex, RowGeometry, RowOffsets, SnapshotGeometry } from './types.ts';

type SizedRow = Pick<GeometryRow, 'rowId' | 'heightPx' | 'gapAfterPx'>;

/** The rows before `changedFrom` have the heights and gaps that they had when `offsets` were summed. */
interface EarlierOffsets {
  offsets: RowOffsets;
  changedFrom: number;
}

/** A longer tail is folded into a new head, once, instead of being summed with every streamed word. */
const LONGEST_TAIL = 128;
const NO_OFFSETS = new Float64Array();

const readOffset = ({ head, tailFrom, tail }: RowOffsets, index: number): number =>
  (index < tailFrom ? head[index] : tail[index - tailFrom]) ?? 0;

function sumOffsets(rows: readonly SizedRow[], gapPx: number, from: number, startPx: number): Float64Array {
  const offsets = new Float64Array(rows.length - from);
  let sumPx = startPx;
  for (let index = from; index < rows.length; index++) {
    const row = rows[index]!;
    offsets[index - from] = sumPx;
    sumPx += row.heightPx + normalizePx(row.gapAfterPx ?? gapPx);
  }
  return offsets;
}

function offsetsOf(rows: readonly SizedRow[], gapPx: number, earlier?: EarlierOffsets): RowOffsets {
  if (earlier) {
    const { offsets, changedFrom } = earlier;
    if (changedFrom === Infinity) return offsets;
    // Begins at the last unchanged row, whose top is known.
    const tailFrom = Math.min(changedFrom - 1, offsets.tailFrom);
    if (tailFrom > 0 && rows.length - tailFrom <= LONGEST_TAIL)
      return {
        head: offsets.head,
        tailFrom,
        tail: sumOffsets(rows, gapPx, tailFrom, readOffset(offsets, tailFrom)),
      };
  }
  return { head: sumOffsets(rows, gapPx, 0, 0), tailFrom: rows.length, tail: NO_OFFSETS };
}

export function createRowGeometry(
  rows: readonly SizedRow[],
  defaultGapPx: number,
  positions: PositionIndex,
  earlier?: EarlierOffsets,
): RowGeometry {
  const rowCount = rows.length;
  const offsets = offsetsOf(rows, defaultGapPx, earlier);
  const heightAt = (index: number) => {
    const row = rows[index];
    if (!row) throw new RangeError(`row index ${index} out of bounds (count ${rowCount})`);
    return row.heightPx;
  };
  const indexOf = (rowId: string) => {
    const index = positions.indexOf(rowId);
    return index !== undefined && rows[index]?.rowId === rowId ? index : undefined;
  };
  return {
    rowCount,
    totalSizePx: rowCount === 0 ? 0 : readOffset(offsets, rowCount - 1) + heightAt(rowCount - 1),
    derivation: positions.derivation,
    defaultGapPx,
    offsets,
    indexOf,
    heightAt,
    offsetOf(rowId) {
      const index = indexOf(rowId);
      return index === undefined ? undefined : readOffset(offsets, index);
    },
    offsetAt(index) {
      heightAt(index);
      return readOffset(offsets, index);
    },
    indexAtOffset(px) {
      if (rowCount === 0) return -1;
      let [low, high] = [0, rowCount - 1];
      while (low < high) {
        const middle = Math.ceil((low + high) / 2);
        if (readOffset(offsets, middle) <= px) low = middle;
        else high = middle - 1;
      }
      return low;
    },
  };
}

export function geometryRowById(geometry: SnapshotGeometry, rowId: string): GeometryRow | undefined {
  const index = geometry.indexOf(rowId);
  return index === undefined ? undefined : geometry.rows[index];
}
