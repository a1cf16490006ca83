export interface PacingState {
  planeKey: string;
  held: ReadonlySet<string>;
  seen: ReadonlySet<string>;
}

export interface PacingInputs<Row> {
  isPacing: boolean;
  /** The conversation was opened just as the Bot begins to speak. */
  isOpeningHeld: boolean;
  isPaced(row: Row): boolean;
  isReady(row: Row): boolean;
  isOwnRow(row: Row): boolean;
}

const NO_HELD_ROWS: ReadonlySet<string> = new Set();

/** The rows that wait while a Bot's lines are revealed one by one. A row that was shown is never taken back. */
export function heldRowsOf<Row extends { id: string }>(
  rows: readonly Row[],
  previous: PacingState | null,
  planeKey: string,
  { isPacing, isOpeningHeld, isPaced, isReady, isOwnRow }: PacingInputs<Row>,
): ReadonlySet<string> {
  const from = (index: number) =>
    index < 0 || index >= rows.length ? NO_HELD_ROWS : new Set(rows.slice(index).map(({ id }) => id));
  if (previous?.planeKey !== planeKey)
    return isPacing && isOpeningHeld ? from(rows.findIndex(isPaced)) : NO_HELD_ROWS;

  let lastReleased = -1;
  let isBehindPacedRow = false;
  for (const [index, row] of rows.entries()) {
    const wasShown = previous.seen.has(row.id) && !previous.held.has(row.id);
    const isReleasable = !isPaced(row) || (isReady(row) && !isPacing);
    if (wasShown || isOwnRow(row) || (isReleasable && !isBehindPacedRow)) {
      lastReleased = index;
      isBehindPacedRow = false;
    } else if (isPaced(row)) isBehindPacedRow = true;
  }
  return from(lastReleased + 1);
}
