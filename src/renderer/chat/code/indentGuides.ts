import type { CodeLine, TokenizedCode } from './tokenizers/tokenizer.ts';

/** Every guide is an element, and deeper ones would help nobody. */
const DEEPEST_LEVEL = 16;

/** Lines of one level share their list, so a row whose level stays the same isn't drawn again. */
const guidesByLevel: readonly (readonly number[])[] = Array.from({ length: DEEPEST_LEVEL + 1 }, (_, level) =>
  Array.from({ length: level }, (_guide, index) => index),
);

export const NO_GUIDES = guidesByLevel[0] ?? [];

/** Null for a blank line. */
function levelOf(line: CodeLine, tabSize: number): number | null {
  if (line.every((token) => token.content.trim() === '')) return null;
  let columns = 0;
  for (const character of line[0]?.content ?? '') {
    if (character !== ' ' && character !== '\t') break;
    columns += character === ' ' ? 1 : tabSize;
  }
  return Math.min(DEEPEST_LEVEL, Math.floor(columns / tabSize));
}

/** A blank line has the guides that run both above and below it. */
export function computeIndentGuides(lines: TokenizedCode, tabSize: number): (readonly number[])[] {
  const levels: number[] = [];
  let above = 0;
  for (const [index, line] of lines.entries()) {
    const level = levelOf(line, tabSize);
    if (level === null) continue;
    while (levels.length < index) levels.push(Math.min(above, level));
    levels.push(level);
    above = level;
  }
  return lines.map((_, index) => guidesByLevel[levels[index] ?? 0] ?? NO_GUIDES);
}
