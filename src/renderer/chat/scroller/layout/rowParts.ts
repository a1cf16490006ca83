import type { GeometryRow, MeasuredPart, RowPart, VirtualRowModel } from './types.ts';

export const normalizePx = (px: number): number => (Number.isFinite(px) && px > 0 ? px : 0);

export const measuredPartOf = (row: { parts: readonly RowPart[] }): MeasuredPart | undefined =>
  row.parts.find((part) => part.kind === 'measured');

export const hasSiblingRemainder = (row: { parts: readonly RowPart[] }): boolean =>
  row.parts.some((part) => part.kind === 'sibling-remainder');

/** A sibling remainder counts nothing here; its height needs the other rows. */
export function partsHeightPx(parts: readonly RowPart[]): number {
  let sumPx = 0;
  for (const part of parts) {
    if (part.kind === 'measured') sumPx += normalizePx(part.committedPx);
    else if (part.kind !== 'sibling-remainder') sumPx += normalizePx(part.heightPx);
  }
  return sumPx;
}

export function validateParts(rowId: string, parts: readonly RowPart[]): void {
  let measuredCount = 0;
  for (const part of parts) {
    if (part.kind === 'measured') measuredCount++;
    if (parts.find((other) => other.partId === part.partId) !== part)
      throw new RangeError(`row "${rowId}" has duplicate partId "${part.partId}"`);
  }
  if (measuredCount > 1)
    throw new RangeError(
      `row "${rowId}" has ${measuredCount} measured parts; one row observer cannot disambiguate them`,
    );
}

/** Spelled out, so that all rows share one shape and loops over thousands of them stay fast. */
export const geometryRowOf = (row: VirtualRowModel, epochId: string, parts = row.parts): GeometryRow => ({
  rowId: row.rowId,
  kind: row.kind,
  revision: row.revision,
  parts,
  presentation: row.presentation,
  gapAfterPx: row.gapAfterPx,
  identity: row.identity,
  epochId,
  heightPx: partsHeightPx(parts),
});
