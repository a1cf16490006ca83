import {
  createRangeCursor,
  findCodeSpans,
  type TextRange,
} from '../../../../foundation/plain-text/codeRanges.ts';

const CLOSING: Readonly<Record<string, string>> = { '\\(': '\\)', '\\[': '\\]' };

/** What the chat draws as a formula: all between two `$$`, `\(` and `\)` or `\[` and `\]` of a paragraph. */
export function findFormulas(prose: string): TextRange[] {
  const isCode = createRangeCursor(findCodeSpans(prose, [], { escapedRunsOpen: false }));
  const formulas: TextRange[] = [];
  /** Where each open formula starts, by the mark that would end it. */
  const begun = new Map<string, number>();
  for (const { 0: mark, index } of prose.matchAll(/\n[ \t]*(?=\n)|\\[^]|\${2,}/g)) {
    const start = begun.get(mark);
    // After a word, as in "list\[0\]", the bracket is only escaped.
    const isOpening =
      mark[0] === '$' || (mark in CLOSING && !(mark === '\\[' && /\w/.test(prose[index - 1] ?? '')));
    if (mark[0] === '\n') begun.clear();
    else if (isCode(index)) continue;
    else if (start !== undefined) {
      formulas.push({ start, end: index + mark.length });
      begun.clear();
    } else if (isOpening) {
      const closing = CLOSING[mark] ?? mark;
      if (!begun.has(closing)) begun.set(closing, index);
    }
  }
  return formulas;
}
