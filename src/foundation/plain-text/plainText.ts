import {
  closesFence,
  fenceOpenedBy,
  findCodeFences,
  findCodeSpans,
  findIndentedCode,
  replaceRanges,
} from './codeRanges.ts';
import { stripHtmlTags } from './htmlTags.ts';
import { type InlineRewrite, type LinkForm, plainLineOf } from './inlineMarkup.ts';
import { withoutLinkDefinitions } from './linkDefinitions.ts';
import { createPlaceholders, type Placeholders, withoutPlaceholderMarks } from './placeholders.ts';
import { textStart } from './textStart.ts';

/**
 * - `lines` keeps lines and list marks, and spells out web addresses.
 * - `single-line` is one line with single spaces.
 * - `as-shown` keeps lines and holds only what a rendered message shows as text: for searching.
 */
export type PlainTextMode = 'lines' | 'single-line' | 'as-shown';

export interface PlainTextOptions {
  /** Outside lists and tables, a link that ends its line shows its address alone. */
  dropLineEndLinkLabels?: boolean;
  /** What is shown in place of an address that has no words of its own. */
  addressLabel?: (address: string) => string;
  /** Formulas are drawn, so they aren't text. */
  dropsFormulas?: boolean;
}

export interface PlainText {
  text: string;
  /** Addresses of links and images that the text leaves out. */
  droppedUrls: string[];
}

const ELLIPSIS = '…';
const ENTITIES: Record<string, string> = { amp: '&', lt: '<', gt: '>', quot: '"', '#39': "'", nbsp: ' ' };
const LIST_MARK = /^(?:[-*+]|(\d{1,9}[.)]))[ \t]+(?:\[[ xX]\][ \t]+)?/;
/** Its length is bounded, so that the work stays linear. */
const FORMULA = /\$\$[^]{1,2000}?\$\$|\\\([^]{1,2000}?\\\)|(?<!\w)\\\[[^]{1,2000}?\\\]/g;
/** The mark of a footnote: in the text, before the note itself, or where a text was cut. */
const NOTE_MARK = /\[\^(?:([^[\]\s]{1,100})\](?::[ \t]+)?|[^[\]\s]{0,100}…$)/g;
const NOTE = /^[ \t>]*\[\^([^[\]\s]{1,100})\]:/gm;
/** Opens code that was cut before its end. The length of the run is bounded, so that the work stays linear. */
const CUT_CODE_MARK = /(?<![`\\])`{1,9}(?=[^`\n]*…$)/;
const RULE = /^([-*_=])(?:[ \t]*\1){2,}$/;

/** `limit` counts code units of the markdown. The work is linear in it, whatever the text. */
export function markdownToPlainText(
  markdown: string,
  limit: number,
  mode: PlainTextMode = 'single-line',
  { dropLineEndLinkLabels = false, addressLabel, dropsFormulas = false }: PlainTextOptions = {},
): PlainText {
  const wasCut = markdown.length > limit;
  const source = wasCut ? textStart(markdown, limit) + ELLIPSIS : markdown;
  const placeholders = createPlaceholders();
  const { protect, restore } = placeholders;
  const rewrite: InlineRewrite = { placeholders, droppedUrls: [], addressLabel };

  const readable = protectCode(withoutPlaceholderMarks(source).replace(/\r\n?/g, '\n'), wasCut, placeholders);
  const escaped = (dropsFormulas ? readable.replace(FORMULA, ' ') : readable)
    .replace(/\\(?:([!-/:-@[-`{-~])|(?=\n))/g, (_escape, character?: string) =>
      character ? protect(character) : '',
    )
    .replace(/<br ?\/?>/gi, '\n');
  const written = stripHtmlTags(withoutNoteMarks(escaped, wasCut))
    .replace(/&(amp|lt|gt|quot|#39|nbsp);/g, (entity, name: string) => protect(ENTITIES[name] ?? entity))
    .split('\n');
  const lines = withoutLinkDefinitions(written, wasCut)
    .map(readLine)
    .filter((line) => line !== null)
    .map(({ listMark, body, isTableRow }) => {
      if (mode !== 'lines') return plainLineOf(body, 'label', rewrite);
      const form: LinkForm =
        dropLineEndLinkLabels && !listMark && !isTableRow ? 'address-at-line-end' : 'label-and-address';
      return listMark + plainLineOf(body, form, rewrite);
    });

  const text =
    mode === 'single-line' ? restore(lines.join(' ')).replace(/\s+/g, ' ').trim() : restore(tidied(lines));
  return { text: wasCut && text === ELLIPSIS ? '' : text, droppedUrls: rewrite.droppedUrls };
}

/** A mark without a note is shown as it is written. In a text that was cut, the notes may be what is missing. */
function withoutNoteMarks(text: string, wasCut: boolean): string {
  const notes = new Set(Array.from(text.matchAll(NOTE), ([, name]) => name));
  return text.replace(NOTE_MARK, (mark, name?: string) => {
    if (!wasCut) return name !== undefined && notes.has(name) ? '' : mark;
    return name === undefined ? ELLIPSIS : '';
  });
}

function protectCode(text: string, wasCut: boolean, { protect }: Placeholders): string {
  // A fence on the line that was cut has lost its code.
  const lastLineStart = text.lastIndexOf('\n') + 1;
  const fences = findCodeFences(text).filter(({ start }) => !wasCut || start < lastLineStart);
  const spans = findCodeSpans(text, fences, { escapedRunsOpen: false });
  const ranges = [
    ...findIndentedCode(text, fences).map((range) => ({ ...range, codeOf: (written: string) => written })),
    ...fences.map((range) => ({ ...range, codeOf: codeOfFence })),
    ...spans.map((range) => ({ ...range, codeOf: codeOfSpan })),
  ];
  const rest = replaceRanges(text, ranges, ({ start, end, codeOf }) =>
    protect(codeOf(text.slice(start, end))),
  );
  return wasCut ? rest.replace(CUT_CODE_MARK, '') : rest;
}

function codeOfFence(written: string): string {
  const [opening = '', ...lines] = written.split('\n');
  const fence = fenceOpenedBy(opening);
  if (fence && closesFence(lines.at(-1) ?? '', fence)) lines.pop();
  return lines.join('\n');
}

function codeOfSpan(written: string): string {
  const ticks = written.search(/[^`]/);
  return written.slice(ticks, -ticks).replace(/^ (.+) $/s, '$1');
}

/** A line without the marks of its block; null for a rule and for the line under a table's header. */
function readLine(line: string): { listMark: string; body: string; isTableRow: boolean } | null {
  const content = line.replace(/^[\s>]+/, '').trimEnd();
  if (RULE.test(content) || (/^[\s|:-]+$/.test(content) && content.includes('|'))) return null;
  if (content.startsWith('|')) {
    const cells = content.split('|').map((cell) => cell.trim());
    return { listMark: '', body: cells.filter(Boolean).join(' · '), isTableRow: true };
  }
  const [mark = '', number] = LIST_MARK.exec(content) ?? [];
  const body = content.slice(mark.length).replace(/^#{1,6}(?:[ \t]+|$)/, '');
  return { listMark: mark && `${number ?? '•'} `, body, isTableRow: false };
}

const tidied = (lines: readonly string[]) =>
  lines
    .map((line) => line.replace(/[ \t]+/g, ' ').trim())
    .join('\n')
    .replace(/\n{3,}/g, '\n\n')
    .trim();
