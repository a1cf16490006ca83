import {
  byStart,
  createRangeCursor,
  findCodeFences,
  findCodeSpans,
  replaceRanges,
  type TextRange,
} from './codeRanges.ts';

const TAG = /<(\/?)([a-z][a-z0-9]*)(?:[\s/][^<>]*)?>/gi;
const VOID_TAGS = new Set(['br', 'wbr', 'hr', 'img']);
const PAIRED_TAGS = new Set(
  `a b strong i em s del ins u sub sup kbd mark code pre small span p div blockquote details summary
   h1 h2 h3 h4 h5 h6 ul ol li table thead tbody tr th td`.split(/\s+/),
);

/** Takes out known tags that are void or paired. Anything else, like `List<b>` or a tag in code, is text. */
export function stripHtmlTags(text: string): string {
  if (!text.includes('<')) return text;
  const fences = findCodeFences(text);
  const spans = findCodeSpans(text, fences, { escapedRunsOpen: true });
  const isCode = createRangeCursor([...fences, ...spans].sort(byStart));
  const removed: TextRange[] = [];
  const open: (TextRange & { name: string })[] = [];
  for (const { index, 0: written, 1: slash, 2: writtenName = '' } of text.matchAll(TAG)) {
    if (isCode(index)) continue;
    const name = writtenName.toLowerCase();
    const tag = { name, start: index, end: index + written.length };
    const isSelfClosing = written.endsWith('/>');
    if (VOID_TAGS.has(name)) {
      if (!(slash && isSelfClosing)) removed.push(tag);
    } else if (PAIRED_TAGS.has(name) && !isSelfClosing) {
      if (!slash) open.push(tag);
      else if (open.at(-1)?.name === name) removed.push(...open.splice(-1), tag);
    }
  }
  return replaceRanges(text, removed, () => '');
}
