/** Where each row begins, and last where the tree ends. */
export function rowStartsOf(layoutUnits: readonly number[]): Float64Array {
  const starts = new Float64Array(layoutUnits.length + 1);
  layoutUnits.forEach((units, index) => (starts[index + 1] = starts[index]! + units));
  return starts;
}

/** The last row that begins at or above this height. */
export function rowAtHeight(starts: Float64Array, units: number): number {
  let [low, high] = [0, Math.max(0, starts.length - 2)];
  while (low < high) {
    const middle = Math.ceil((low + high) / 2);
    if (starts[middle]! <= units) low = middle;
    else high = middle - 1;
  }
  return low;
}
