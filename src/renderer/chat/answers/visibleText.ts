import { codePointName } from '../../../foundation/codePointName.ts';
import { lazy } from '../../../foundation/lazy.ts';

export type TextPiece =
  | { kind: 'plain'; text: string }
  /** Right-to-left letters, which must not pull their neighbours out of order. */
  | { kind: 'isolated'; text: string }
  | { kind: 'line-break' }
  /** Stands for `count` equal characters that would show nothing, or push the rest away. */
  | { kind: 'mark'; name: string; count: number; endsLine: boolean };

/** Commands, paths and addresses are code. Prose keeps the joiners and direction that its script needs. */
export type TextForm = 'code' | 'prose';

const INVISIBLE = String.raw`[[\p{C}\p{Z}\p{Default_Ignorable_Code_Point}\u2800\uFFFC]--[ \n]]`;
const RIGHT_TO_LEFT = String.raw`[[\u0590-\u08FF\uFB1D-\uFDFF\uFE70-\uFEFC\u{10800}-\u{10FFF}\u{1E800}-\u{1EFFF}]--${INVISIBLE}]+`;
const COMMON = [
  String.raw`(?<run>\n(?:[ \t]*\n){3,}| {17,})`,
  String.raw`(?<lineBreak>\n)`,
  String.raw`(?<hidden>(?<first>${INVISIBLE})\k<first>*)`,
  // Piled up, marks cover the lines around them.
  String.raw`(?<pile>(?<=\p{M}{4})(?<mark>\p{M})\k<mark>*)`,
].join('|');
const PATTERNS = {
  code: lazy(() => new RegExp(`${COMMON}|(?<isolated>${RIGHT_TO_LEFT})`, 'gv')),
  /** Making the pattern for all emoji blocks the page for longer than a card takes to draw, and few texts need it. */
  prose: lazy(
    () =>
      new RegExp(
        String.raw`(?<kept>(?![\x00-\x7F])\p{RGI_Emoji}|(?<=[\p{L}\p{M}])[\u200C\u200D](?=\p{L}))|${COMMON}`,
        'gv',
      ),
  ),
};
const mayNeedMarks = new RegExp(COMMON, 'v');

const NAMES: Readonly<Record<string, string>> = { '\n': '↵', '\t': '⇥', ' ': '␣' };
const nameOf = (character: string) => NAMES[character] ?? codePointName(character);

/** Splits a text so that every character of it can be seen, in the order in which it stands. */
export function visiblePiecesOf(text: string, form: TextForm): TextPiece[] {
  if (form === 'prose' && text !== '' && !mayNeedMarks.test(text)) return [{ kind: 'plain', text }];
  const pieces: TextPiece[] = [];
  let end = 0;
  for (const { 0: found, index, groups = {} } of text.matchAll(PATTERNS[form]())) {
    if (groups.kept) continue;
    if (index > end) pieces.push({ kind: 'plain', text: text.slice(end, index) });
    end = index + found.length;
    if (groups.lineBreak) pieces.push({ kind: 'line-break' });
    else if (groups.isolated) pieces.push({ kind: 'isolated', text: found });
    else pieces.push(markOf(found));
  }
  if (end < text.length) pieces.push({ kind: 'plain', text: text.slice(end) });
  return pieces;
}

function markOf(run: string): TextPiece {
  const characters = Array.from(run);
  const [first = ''] = characters;
  const endsLine = first === '\n';
  const count = endsLine ? characters.filter((character) => character === '\n').length : characters.length;
  return { kind: 'mark', name: nameOf(first), count, endsLine };
}

/** The same as one plain line, for titles, labels and summaries. */
export const visibleLineOf = (text: string): string =>
  visiblePiecesOf(text, 'prose')
    .map((piece) => {
      if (piece.kind === 'line-break') return ' ↵ ';
      return piece.kind === 'mark'
        ? `⟨${piece.name}${piece.count > 1 ? `×${piece.count}` : ''}⟩`
        : piece.text;
    })
    .join('');
