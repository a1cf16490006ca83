/** The trimmed cells of a row. A bar after a backslash belongs to its cell. */
export function splitCells(line: string): string[] {
  const row = line.trim();
  const cells: string[] = [];
  let start = row.startsWith('|') ? 1 : 0;
  for (let at = start; at < row.length; at++) {
    if (row[at] === '\\') at++;
    else if (row[at] === '|') {
      cells.push(row.slice(start, at).trim());
      start = at + 1;
    }
  }
  if (start < row.length) cells.push(row.slice(start).trim());
  return cells;
}

/** Zero for a line that is no delimiter row. */
export function delimiterColumnCount(line: string): number {
  if (!line.includes('|') || /^(?: {4}|\t| *- )/.test(line)) return 0;
  const cells = splitCells(line);
  return cells.every((cell) => /^:?-+:?$/.test(cell)) ? cells.length : 0;
}

/** Whether more characters could make the line a delimiter row. */
export const mayBecomeDelimiterRow = (line: string): boolean => /^[ \t|:-]*$/.test(line);

/** Code, quotes, headings and list items may hold bars too. */
export const isTableRow = (line: string): boolean =>
  line.includes('|') && !/^(?: {4}|\t| {0,3}(?:>|#{1,6} |```|~~~|[-+*] |\d{1,9}[.)] ))/.test(line);

/** A table's footnote is a line in italics, after one blank line. Its text, or null for another line. */
export function footnoteOf(line: string): string | null {
  const [, marker = '', text = ''] = /^([*_])([^\s*_].*)\1$/.exec(line.trim()) ?? [];
  return text === '' || text.includes(marker) ? null : text.trim();
}
