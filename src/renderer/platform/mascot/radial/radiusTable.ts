import { pumpkinRadius } from './pumpkin.ts';

const rows = 161;
const columns = 321;
const rowsPerBand = 8;
const bandCount = (rows - 1) / rowsPerBand;

/** Samples of a body's radius in all directions, and bounds that spare most exact looks. */
export interface RadiusTable {
  radii: Float64Array;
  least: number;
  most: number;
  /** No radius at a band's latitudes is smaller, or larger. */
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
  const radii = new Float64Array(rows * columns);
  const rowLeast = new Float64Array(rows).fill(Infinity);
  const rowMost = new Float64Array(rows).fill(-Infinity);
  for (let row = 0; row < rows; row++) {
    const latitude = -Math.PI / 2 + (row / (rows - 1)) * Math.PI;
    const level = Math.cos(latitude);
    for (let column = 0; column < columns; column++) {
      const longitude = -Math.PI + (column / (columns - 1)) * 2 * Math.PI;
      const radius = pumpkinRadius(
        level * Math.cos(longitude),
        Math.sin(latitude),
        level * Math.sin(longitude),
      );
      radii[row * columns + column] = radius;
      rowLeast[row] = Math.min(rowLeast[row] ?? radius, radius);
      rowMost[row] = Math.max(rowMost[row] ?? radius, radius);
    }
  }

  const innerBands = new Float64Array(bandCount);
  const outerBands = new Float64Array(bandCount);
  for (let band = 0; band < bandCount; band++) {
    const from = Math.max(0, band * rowsPerBand - 1);
    const to = Math.min(rows - 1, (band + 1) * rowsPerBand + 2);
    innerBands[band] = Math.min(...rowLeast.subarray(from, to + 1)) * 0.999999999;
    outerBands[band] = Math.max(...rowMost.subarray(from, to + 1)) * 1.000000001;
  }
  return {
    radii,
    least: Math.min(...rowLeast),
    most: Math.max(...rowMost),
    innerBands,
    outerBands,
    inner: Math.min(...innerBands),
    outer: Math.max(...outerBands),
  };
}
