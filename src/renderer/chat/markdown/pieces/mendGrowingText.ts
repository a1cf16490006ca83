import { ADDRESS_END } from '../../../../foundation/model/links/addressesInText.ts';
import { pairedInlineTagOf } from '../steps/inlineHtmlTags.ts';
import { mayBecomeDelimiterRow, splitCells, delimiterColumnCount } from '../tables/tableRows.ts';

// A text that still grows often ends in the middle of some syntax. What can be closed is closed, and what only
// makes sense whole is held back, so that the reader sees the words arrive and never the marks around them.

/** A line of markers alone may still become an item, a rule, a heading, an underline or a fence. */
const ONLY_MARKERS = /^[\s>#=~`$*_+|-]*(?:\d{1,9}[.)]?[\s*_~`]*)?(?:\[[ xX]?\]? *)?$/;
/** A line that says where a link leads, once it is whole. */
const HALF_DEFINITION = /^[ \t>]*\[(?:\d{0,3}\]?|[^\]]+\]:[ \t]*\S*[ \t]*(?:["'(].*)?)$/;
/** An address that nothing has ended yet. */
const HALF_ADDRESS = new RegExp(`(?<!\\]\\()<?\\b(?:https?:|www\\.)[^\\s\\)>${ADDRESS_END.source}]*$`, 'iv');
/** Half of a tag, character reference, escape or character. */
const HALF_WORD = /<\/?[a-z]{0,8}(?: ?\/)?$|&#?\w{0,8}$|(?<!\\)\\$|(?<!\\)\[$|[\ud800-\udbff]$/i;
const MARKS = /\\[\(\[]|\\.|`+|\$\$|\*+|_+|~~+|!?\[|\]\(?|<\/?[a-z]+>/v;
/** Marks inside an address are part of it, up to its last letter: after that, a span around the address may close. */
const ADDRESS = `(?:https?://|www\\.)[^\\s<\\]\\|${ADDRESS_END.source}]*[a-z\\d]`;
const INLINE_MARKS = new RegExp(`${MARKS.source}|${ADDRESS}`, 'giv');
const formulaEnds: Record<string, string> = { '\\(': '\\)', '\\[': '\\]', $$: '$$' };

export function mendGrowingText(text: string, openFence: string | null): string {
  if (openFence?.startsWith('$')) return text.slice(0, text.lastIndexOf(openFence));
  if (openFence !== null) return withoutHalfFence(text);
  const lines = withoutTableHead(text.split('\n'));
  const last = lines.at(-1) ?? '';
  // The line that closes a fence or a table's head is whole as it is.
  if (/^\s*(?:`{3,}|~{3,}|\${2,})$/.test(last) || delimiterColumnCount(last) > 0) return lines.join('\n');
  if (ONLY_MARKERS.test(last) || HALF_DEFINITION.test(last)) lines[Math.max(0, lines.length - 1)] = '';

  const blockStart = lines.slice(0, -1).findLastIndex(endsInlineRun) + 1;
  const start = Math.max(blockStart, lines.findLastIndex(startsInlineRun));
  return [...lines.slice(0, start), mendInline(lines.slice(start).join('\n'))].join('\n');
}

export const withoutHalfFence = (code: string): string => code.replace(/\n[ \t]*(?:`+|~+)$/, '');

const endsInlineRun = (line: string) => /^\s*(?:$|```|~~~|\$\$\s*$|#{1,6} |\|)/.test(line);
const startsInlineRun = (line: string) => /^[\s>]*(?:[-+*] |\d{1,9}[.)] |#{1,6} |\|)/.test(line);

/** A header row is text with bars until its delimiter row is there. */
function withoutTableHead(lines: string[]): string[] {
  const rows = lines.map((line) => line.replace(/^[\s>]+/, ''));
  const end = rows.at(-1)?.startsWith('|') ? rows.length : rows.length - 1;
  const head = rows.slice(0, end).findLastIndex((row) => !row.startsWith('|')) + 1;
  if (head >= end || head < rows.length - 2) return lines;
  const delimiters = rows[head + 1] ?? '';
  const isTable = delimiterColumnCount(delimiters) === splitCells(rows[head] ?? '').length;
  const isInTable = rows.slice(0, head).some((row) => delimiterColumnCount(row) > 0);
  return (isTable && delimiters !== '') || isInTable || !mayBecomeDelimiterRow(delimiters)
    ? lines
    : [...lines.slice(0, head), ''];
}

const isWordCharacter = (character = '') => /[\p{L}\p{N}]/u.test(character);
const isSpace = (character = ' ') => /\s/.test(character);

function mendInline(written: string): string {
  const text = written
    .replace(HALF_ADDRESS, '')
    .replace(HALF_WORD, '')
    .replace(/[*_~]{1,6}$/, '');
  /** What closes each open span, the innermost last. */
  const closers: string[] = [];
  const openBrackets: number[] = [];
  const marks = new RegExp(INLINE_MARKS);
  /** A label reads as plain words until its link is whole; an image, a note and the name of a definition show nothing. */
  const asLabel = (open: number, end: number, from = text) => {
    const isHidden = from[open] === '!' || from[open + 1] === '^' || from[open - 1] === ']';
    return mendInline(from.slice(0, open) + (isHidden ? '' : from.slice(open + 1, end)));
  };
  const openLabel = () => (openBrackets.length < 4 ? openBrackets.at(-1) : undefined);
  const closed = (shown: string) =>
    (closers.length > 0 ? shown.trimEnd() : shown) + closers.toReversed().join('');

  for (let match; (match = marks.exec(text)); ) {
    const { 0: mark, index: at } = match;
    const after = at + mark.length;
    const spanEnd = mark.startsWith('`') ? mark : formulaEnds[mark];
    if (spanEnd !== undefined) {
      const end = text.indexOf(spanEnd, after);
      if (end !== -1) marks.lastIndex = end + spanEnd.length;
      else {
        const open = openLabel();
        if (open !== undefined) return asLabel(open, written.length, written);
        const code = mark.startsWith('`') ? written.slice(after).replace(/`+$/, '') : '';
        return code.trim() === ''
          ? mendInline(text.slice(0, at))
          : closed(text.slice(0, after) + code + mark);
      }
    } else if (mark.endsWith('[')) {
      // In "list[0]", the bracket opens no link. In other scripts, a word may stand right before a link.
      if (!/\w/.test(text[at - 1] ?? '') || mark === '![' || text[after] === '^') openBrackets.push(at);
    } else if (mark.startsWith(']')) {
      const open = openBrackets.pop();
      if (open === undefined) continue;
      const end = mark === '](' ? text.indexOf(')', after) : after < text.length ? at : -1;
      if (end === -1) return asLabel(open, at);
      marks.lastIndex = end + 1;
    } else if (mark.startsWith('<')) {
      if (mark.toLowerCase() === closers.at(-1)) closers.pop();
      else if (pairedInlineTagOf(mark)?.isClosing === false) closers.push(`</${mark.slice(1).toLowerCase()}`);
    } else if (/^[*_~]/.test(mark)) noteEmphasis(closers, mark, text[at - 1], text[after]);
  }
  const open = openLabel();
  return open === undefined ? closed(text) : asLabel(open, text.length);
}

function noteEmphasis(closers: string[], run: string, before?: string, after?: string): void {
  const isInWord = isWordCharacter(before) && isWordCharacter(after);
  if (isInWord && run.startsWith('_')) return;
  let rest = run;
  while (!isSpace(before) && rest !== '' && closers.at(-1)?.[0] === run[0]) {
    const open = closers.pop() ?? '';
    if (open.length > rest.length) closers.push(open.slice(rest.length));
    rest = rest.slice(open.length);
  }
  // "2*3" is likelier than emphasis that begins within a word.
  if (rest === run && !isSpace(after) && !(isInWord && run.length === 1)) closers.push(run);
}
