import { hasSiblingRemainder, partsHeightPx } from './rowParts.ts';
import type { GeometryRow, SiblingRemainderPart } from './types.ts';

function remainderPx(part: SiblingRemainderPart, rowsById: ReadonlyMap<string, GeometryRow>): number {
  const name = `sibling remainder "${part.partId}"`;
  const seen = new Set<string>();
  let takenPx = 0;
  for (const rowId of part.contributorRowIds) {
    if (seen.has(rowId)) throw new RangeError(`${name} has duplicate contributor "${rowId}"`);
    seen.add(rowId);
    const contributor = rowsById.get(rowId);
    if (!contributor) throw new RangeError(`${name} is missing contributor "${rowId}"`);
    if (hasSiblingRemainder(contributor))
      throw new RangeError(`${name} cannot use derived contributor "${rowId}"`);
    takenPx += partsHeightPx(contributor.parts);
  }
  return Math.max(0, part.groupPx - takenPx);
}

/** Gives each row its height; the very same list when none changes. */
export function resolveSiblingRemainders(rows: readonly GeometryRow[]): readonly GeometryRow[] {
  const rowsById = new Map<string, GeometryRow>();
  for (const row of rows) {
    if (rowsById.has(row.rowId)) throw new RangeError(`duplicate rowId "${row.rowId}"`);
    rowsById.set(row.rowId, row);
  }
  const resolved = rows.map((row) => {
    let heightPx = partsHeightPx(row.parts);
    for (const part of row.parts)
      if (part.kind === 'sibling-remainder') heightPx += remainderPx(part, rowsById);
    return heightPx === row.heightPx ? row : { ...row, heightPx };
  });
  return resolved.some((row, index) => row !== rows[index]) ? resolved : rows;
}
