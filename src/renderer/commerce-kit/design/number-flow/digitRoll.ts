/** Two are enough: a roll that would leave the strip starts one cycle nearer to its middle. */
const cycles = 2;

export const stripCells = (max: number): number => cycles * (max + 1);

export const digitAt = (cell: number, max: number): number => cell % (max + 1);

/** Where a digit stands when nothing moves. */
export const restingCell = (digit: number): number => digit;

export interface Roll {
  from: number;
  to: number;
}

/** The roll from where the strip is to the nearest cell with the digit, in the direction of the change. */
export function planRoll({
  from,
  to,
  max,
  trend,
}: {
  from: number;
  to: number;
  max: number;
  trend: number;
}): Roll {
  const cycle = max + 1;
  const turns = (from - to) / cycle;
  const target = to + cycle * (trend >= 0 ? Math.ceil(turns) : Math.floor(turns));
  const shift = target >= stripCells(max) ? -cycle : target < 0 ? cycle : 0;
  return { from: from + shift, to: target + shift };
}
