export type SignatureNode =
  | { kind: 'text'; text: string }
  | { kind: 'break' }
  | { kind: 'image'; src: string; alt: string; width?: number; height?: number }
  | { kind: 'element'; tag: string; children: SignatureNode[] };

const MAX_LENGTH = 100_000;
const MAX_DEPTH = 32;
const KEPT = new Set(['b', 'strong', 'i', 'em', 'u', 's', 'small', 'sub', 'sup', 'p', 'div']);
const BLOCKS = new Set(['tr', 'li', 'blockquote', 'h1', 'h2', 'h3', 'h4', 'h5', 'h6']);
const DROPPED = new Set([
  'script',
  'style',
  'template',
  'iframe',
  'object',
  'svg',
  'math',
  'noscript',
  'title',
]);

/** Text and pictures only. Links keep their words and lose their address; no attribute of an element is kept. */
export const signatureNodesOf = (html: string): SignatureNode[] =>
  html.length > MAX_LENGTH ? [] : childrenOf(new DOMParser().parseFromString(html, 'text/html').body, 0);

const childrenOf = (parent: Node, depth: number): SignatureNode[] =>
  depth > MAX_DEPTH
    ? [{ kind: 'text', text: parent.textContent ?? '' }]
    : [...parent.childNodes].flatMap((child) => nodesOf(child, depth));

function nodesOf(node: Node, depth: number): SignatureNode[] {
  if (node.nodeType === Node.TEXT_NODE) return [{ kind: 'text', text: node.textContent ?? '' }];
  if (!(node instanceof Element) || DROPPED.has(node.localName)) return [];
  const tag = node.localName;
  if (tag === 'br') return [{ kind: 'break' }];
  if (tag === 'img') {
    const src = node.getAttribute('src') ?? '';
    const sizeOf = (name: string) => Math.max(0, Number(node.getAttribute(name))) || undefined;
    if (!/^(?:https:\/\/|data:image\/(?:png|jpeg|gif|webp)[;,])/i.test(src)) return [];
    return [
      {
        kind: 'image',
        src,
        alt: node.getAttribute('alt') ?? '',
        width: sizeOf('width'),
        height: sizeOf('height'),
      },
    ];
  }
  const children = childrenOf(node, depth + 1);
  if (tag === 'td') return [...children, { kind: 'text', text: ' ' }];
  return KEPT.has(tag) || BLOCKS.has(tag)
    ? [{ kind: 'element', tag: BLOCKS.has(tag) ? 'div' : tag, children }]
    : children;
}
