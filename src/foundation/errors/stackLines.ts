const MOST_LINES = 50;

/** The lines that the engine wrote. A message may hold lines that look the same, and stands before them. */
export function stackLinesIn(stack: string): string[] {
  const lines = stack.split('\n');
  const lastOther = lines.findLastIndex((line) => !/^\s+at /.test(line));
  return lines
    .slice(lastOther + 1)
    .filter((line) => /:\d+:\d+\)?$/.test(line))
    .slice(0, MOST_LINES);
}

/** Where the error was thrown, and nothing of what it says. */
export const stackLinesOf = (error: unknown): string[] =>
  error instanceof Error ? stackLinesIn((error.stack ?? '').replace(error.message, '')) : [];
