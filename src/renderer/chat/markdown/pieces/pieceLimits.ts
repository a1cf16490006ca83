// The parser's time grows with the square of some things that a text can pile up. These limits keep one piece
// to about a tenth of a second; a piece beyond them is shown as the text it is.

const MOST_CHARACTERS = 30_000;
const MOST_MARKS = 1500;
const MOST_LINES = 1000;
const MOST_CELLS = 4000;
const MOST_LOOKAHEAD = 1_500_000;
const DEEP_NESTING = /^(?:[ \t]*(?:>|[-+*][ \t]|\d{1,9}[.)][ \t])){17}|^[ \t]{100}/m;

/** Shortens endless runs of blanks, which no layout needs. */
export const withoutEndlessBlanks = (text: string): string => text.replace(/[ \t]{200,}/g, ' ');

/** The characters at which the parser may look far ahead or back. */
const countMarks = (text: string) => text.match(/[*_~[\]<\\$@`]|:\/\/|www\./gi)?.length ?? 0;

/**
 * How many characters the parser may read in vain: to the text's end from each formula or comment that never
 * closes, and to an address's end from each sign of punctuation in it.
 */
function lookaheadOf(text: string): number {
  const openers = text.match(/\\[([]|<[!?]|\${2,}/g)?.length ?? 0;
  const addresses = text.match(/(?:www\.|:\/\/)[^ \t\r\n]*/gi) ?? [];
  return addresses.reduce(
    (sum, address) => sum + address.length * address.replace(/[a-z\d/%=-]+/gi, '').length,
    openers * text.length,
  );
}

/** Short rows are filled up, so every line may cost as many cells as the longest has. */
function countCells(lines: readonly string[]): number {
  const bars = lines.reduce((most, line) => Math.max(most, line.split('|').length - 1), 0);
  return bars * lines.length;
}

export function isTooCostlyToParse(text: string): boolean {
  if (text.length > MOST_CHARACTERS || countMarks(text) > MOST_MARKS) return true;
  if (lookaheadOf(text) > MOST_LOOKAHEAD) return true;
  const lines = text.split(/\r\n?|\n/);
  return lines.length > MOST_LINES || countCells(lines) > MOST_CELLS || DEEP_NESTING.test(text);
}

/** What parsing and drawing a text costs, roughly in characters of ordinary prose. */
export function markdownWeightOf(text: string): number {
  const breaks = text.match(/[|\r\n]/g)?.length ?? 0;
  const marks = countMarks(text);
  const cells = text.includes('|') ? countCells(text.split(/\r\n?|\n/)) : 0;
  const lookahead = lookaheadOf(text) + marks * marks;
  const chips = text.match(/@|:\/\/|\]\(/g)?.length ?? 0;
  return 80 + text.length + 150 * chips + 20 * (marks + Math.max(breaks, cells)) + lookahead / 25;
}

/** What one task may take on. An answer of ordinary length stays below it, and appears at once. */
export const WEIGHT_PER_TASK = 70_000;
