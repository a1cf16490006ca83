import { isOutsideLink } from '../../chat/links/linkTargets.ts';

/** A document in the only form in which it reaches the page. Whatever a record can't hold is left out. */
export type DocxRecord =
  | { kind: 'text'; value: string }
  | { kind: 'element'; tag: string; children: DocxRecord[] }
  | { kind: 'link'; href: string | null; children: DocxRecord[] }
  | { kind: 'image'; src: string | null; alt: string | null }
  | { kind: 'table-cell'; tag: 'td' | 'th'; colSpan: number; rowSpan: number; children: DocxRecord[] };

const ALLOWED = new Set(
  'p h1 h2 h3 h4 h5 h6 strong em b i u s sup sub br hr ul ol li table thead tbody tr blockquote pre code'.split(
    ' ',
  ),
);

/** Never a drawing, which is code. */
const PICTURE = /^data:image\/(?:png|jpe?g|gif|webp|bmp);base64,/i;

const MOST_SPANNED = 1000;

function spanOf(element: Element, name: 'colspan' | 'rowspan'): number {
  const span = Number.parseInt(element.getAttribute(name) ?? '', 10);
  return span >= 1 && span <= MOST_SPANNED ? span : 1;
}

/** An element that isn't allowed gives way to what is in it. */
function docxNodeRecords(node: Node): DocxRecord[] {
  if (node.nodeType === Node.TEXT_NODE) return [{ kind: 'text', value: node.nodeValue ?? '' }];
  if (!(node instanceof Element)) return [];
  const tag = node.tagName.toLowerCase();
  if (tag === 'img') {
    const src = node.getAttribute('src') ?? '';
    return [{ kind: 'image', src: PICTURE.test(src) ? src : null, alt: node.getAttribute('alt') }];
  }
  // What these contain isn't text.
  if (tag === 'script' || tag === 'style') return [];
  const children = [...node.childNodes].flatMap(docxNodeRecords);
  if (tag === 'a') {
    const href = node.getAttribute('href') ?? undefined;
    return [{ kind: 'link', href: isOutsideLink(href) ? href : null, children }];
  }
  if (tag === 'td' || tag === 'th') {
    const spans = { colSpan: spanOf(node, 'colspan'), rowSpan: spanOf(node, 'rowspan') };
    return [{ kind: 'table-cell', tag, ...spans, children }];
  }
  return ALLOWED.has(tag) ? [{ kind: 'element', tag, children }] : children;
}

/** The parser makes a document in which nothing runs or loads. */
export const recordsOfHtml = (html: string): DocxRecord[] =>
  [...new DOMParser().parseFromString(html, 'text/html').body.childNodes].flatMap(docxNodeRecords);
