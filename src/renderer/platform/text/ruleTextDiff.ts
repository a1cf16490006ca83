export interface DiffSegment {
  text: string;
  isInserted: boolean;
}

/** A word, a version number or a dotted name. A sentence's commas and stops belong to none. */
const tokenPattern = /[^\s,.]+(?:\.[^\s,.]+)*/g;

/** Cuts a new text into what the old one had already and what was added. Words that were removed don't show. */
export function diffRuleText({ before, after }: { before: string; after: string }): DiffSegment[] {
  const segments: DiffSegment[] = [];
  let end = 0;
  const push = (until: number, isInserted: boolean) => {
    if (until > end) segments.push({ text: after.slice(end, until), isInserted });
    end = until;
  };
  for (const run of insertedRuns(before, after)) {
    push(run.start, false);
    push(run.end, true);
  }
  push(after.length, false);
  return segments;
}

/** Places of the added words. Neighbours are one place. */
function insertedRuns(before: string, after: string): { start: number; end: number }[] {
  const oldTokens = before.match(tokenPattern) ?? [];
  const newTokens = [...after.matchAll(tokenPattern)];
  const common = commonLengths(
    oldTokens,
    newTokens.map(([token]) => token),
  );
  const runs: { start: number; end: number }[] = [];
  let row = 0;
  let wasInserted = false;

  for (const [column, match] of newTokens.entries()) {
    const [token] = match;
    while (
      row < oldTokens.length &&
      oldTokens[row] !== token &&
      common(row + 1, column) >= common(row, column + 1)
    )
      row++;
    const isInserted = row >= oldTokens.length || oldTokens[row] !== token;
    if (!isInserted) row++;
    else {
      const end = match.index + token.length;
      if (wasInserted) runs.at(-1)!.end = end;
      else runs.push({ start: match.index, end });
    }
    wasInserted = isInserted;
  }
  return runs;
}

/** How many tokens the two lists have in common, in order, from the given places on. */
function commonLengths(rows: readonly string[], columns: readonly string[]) {
  const width = columns.length + 1;
  const table = new Uint32Array((rows.length + 1) * width);
  for (let row = rows.length - 1; row >= 0; row--)
    for (let column = columns.length - 1; column >= 0; column--) {
      const at = row * width + column;
      table[at] =
        rows[row] === columns[column]
          ? table[at + width + 1]! + 1
          : Math.max(table[at + width]!, table[at + 1]!);
    }
  return (row: number, column: number) => table[row * width + column]!;
}
