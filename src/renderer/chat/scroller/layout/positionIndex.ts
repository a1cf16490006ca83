import type { PositionIndex, Splice } from './types.ts';

type Rows = readonly { rowId: string }[];

/** A lookup passes through every layer, so their number is bounded. */
const MAX_INDEX_DEPTH = 16;

export function createPositionIndex(rows: Rows): PositionIndex {
  const indexes = new Map<string, number>();
  rows.forEach((row, index) => indexes.set(row.rowId, index));
  return { derivation: { kind: 'fresh' }, depth: 0, indexOf: (rowId) => indexes.get(rowId) };
}

/** The one stretch outside which both lists hold the very same objects. */
export function findSplice<Row>(previous: readonly Row[], next: readonly Row[]): Splice {
  if (previous === next) return { at: next.length, removedCount: 0, insertedCount: 0 };
  const shorter = Math.min(previous.length, next.length);
  let at = 0;
  // `===` would read each object's kind from memory, which costs three times as much in a long conversation.
  while (at < shorter && Object.is(previous[at], next[at])) at++;
  let kept = 0;
  while (kept < shorter - at && previous[previous.length - 1 - kept] === next[next.length - 1 - kept]) kept++;
  return { at, removedCount: previous.length - at - kept, insertedCount: next.length - at - kept };
}

function keepsEveryId({ at, removedCount, insertedCount }: Splice, previous: Rows, next: Rows): boolean {
  if (removedCount !== insertedCount) return false;
  for (let index = at; index < at + insertedCount; index++)
    if (previous[index]?.rowId !== next[index]?.rowId) return false;
  return true;
}

type IndexOf = PositionIndex['indexOf'];

const survivorsOf =
  (below: IndexOf, { at, removedCount, insertedCount }: Splice): IndexOf =>
  (rowId) => {
    const index = below(rowId);
    if (index === undefined || index < at) return index;
    return index < at + removedCount ? undefined : index + insertedCount - removedCount;
  };

const layerOver =
  (survivorIndexOf: IndexOf, inserted: ReadonlyMap<string, number>): IndexOf =>
  (rowId) =>
    inserted.get(rowId) ?? survivorIndexOf(rowId);

/**
 * Lays the splice over the previous index, so that the work follows the size of the change. The lookups that are kept
 * are made elsewhere: the bundler inlines this function into its caller, where they would keep the earlier rows alive.
 */
export function derivePositionIndex(
  previous: PositionIndex,
  splice: Splice,
  previousRows: Rows,
  nextRows: Rows,
): PositionIndex {
  const { at, removedCount, insertedCount } = splice;
  if (keepsEveryId(splice, previousRows, nextRows))
    return previous.derivation.kind === 'shared' ? previous : { ...previous, derivation: { kind: 'shared' } };
  if (previous.depth >= MAX_INDEX_DEPTH || insertedCount * 4 > nextRows.length)
    return createPositionIndex(nextRows);

  const survivorIndexOf = survivorsOf(previous.indexOf, splice);
  const inserted = new Map<string, number>();
  nextRows.slice(at, at + insertedCount).forEach(({ rowId }, step) => {
    if (inserted.has(rowId) || survivorIndexOf(rowId) !== undefined)
      throw new RangeError(`rowId "${rowId}" at index ${at + step} is already in the list`);
    inserted.set(rowId, at + step);
  });
  return {
    derivation: { kind: 'spliced', at, removedCount, insertedCount },
    depth: previous.depth + 1,
    indexOf: layerOver(survivorIndexOf, inserted),
  };
}
