/** How many cells a filled cell grows to either side. */
const reach = 2;

/** Grows what is filled in a grid of zeros and ones, first along its rows, then along its columns. */
export function dilateMask(mask: Uint8Array, width: number, height: number): Uint8Array {
  const rows = new Uint8Array(mask.length);
  const grown = new Uint8Array(mask.length);
  for (let cell = 0; cell < mask.length; cell++) {
    const x = cell % width;
    const row = mask.subarray(cell - x, cell - x + width);
    rows[cell] = row.subarray(Math.max(0, x - reach), x + reach + 1).includes(1) ? 1 : 0;
  }
  for (let cell = 0; cell < mask.length; cell++) {
    const y = Math.floor(cell / width);
    for (let near = Math.max(0, y - reach); near <= Math.min(height - 1, y + reach); near++)
      if (rows[near * width + (cell % width)]) grown[cell] = 1;
  }
  return grown;
}
