import { pumpkinRadius, ribs } from './pumpkin.ts';

const rows = 161;
const rowsPerBand = 8;
const bandCount = (rows - 1) / rowsPerBand;

/** Bounds of a body's radius, which save most of the exact calculations. */
export interface RadiusTable {
  least: number;
  most: number;
  /** Smallest and largest radius within each band of latitudes. */
  innerBands: Float64Array;
  outerBands: Float64Array;
  inner: number;
  outer: number;
}

let table: RadiusTable | undefined;

export function radiusTable(): RadiusTable {
  table ??= buildTable();
  return table;
}

/** The band of a unit direction, from its height. */
export const bandAt = (y: number) =>
  Math.min(bandCount - 1, Math.max(0, Math.floor((Math.asin(y) / Math.PI + 0.5) * bandCount)));

function buildTable(): RadiusTable {
  const latitudes = Array.from({ length: rows }, (_, row) => -Math.PI / 2 + (row / (rows - 1)) * Math.PI);
  const radiiAt = (longitude: number) =>
    latitudes.map((latitude) => {
      const level = Math.cos(latitude);
      return pumpkinRadius(level * Math.sin(longitude), Math.sin(latitude), level * Math.cos(longitude));
    });
  // At every height the body is widest along a rib, and narrowest in the groove beside it.
  const [rowMost, rowLeast] = [radiiAt(0), radiiAt(Math.PI / ribs)];

  const innerBands = new Float64Array(bandCount);
  const outerBands = new Float64Array(bandCount);
  for (let band = 0; band < bandCount; band++) {
    const from = Math.max(0, band * rowsPerBand - 1);
    const to = Math.min(rows - 1, (band + 1) * rowsPerBand + 2);
    innerBands[band] = Math.min(...rowLeast.slice(from, to + 1)) * 0.999999999;
    outerBands[band] = Math.max(...rowMost.slice(from, to + 1)) * 1.000000001;
  }
  return {
    least: Math.min(...rowLeast),
    most: Math.max(...rowMost),
    innerBands,
    outerBands,
    inner: Math.min(...innerBands),
    outer: Math.max(...outerBands),
  };
}
