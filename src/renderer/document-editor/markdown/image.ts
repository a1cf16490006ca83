import { type AnyExtension, Node as EditorNode } from '@tiptap/core';
import { Image } from '@tiptap/extension-image';
import type { Node } from '@tiptap/pm/model';
import type { CellView } from '../../../foundation/resources/cell.ts';
import { markdownUrlTransform } from '../../chat/links/linkTargets.ts';
import { picturesOfFence } from '../drawn-blocks/fenceData.ts';

/** Gives the address to load, or an empty text for one that mustn't be. */
export type SourceResolver = (source: string) => string;

/** The addresses of the document's own pictures. */
export interface DocumentMedia {
  status: 'loading' | 'ready' | 'failed';
  urls: ReadonlyMap<string, string>;
}

const isOwnPicture = (source: string) => source !== '' && !/^[a-z][\w+.-]*:|^\/\//i.test(source);
const nameOf = (source: string) => {
  try {
    return decodeURI(source).replace(/^\.\//, '');
  } catch {
    return source;
  }
};

export function resolveSource(source: string, { urls }: DocumentMedia): string {
  if (/^data:image\/(?!svg)/i.test(source)) return source;
  return isOwnPicture(source)
    ? (urls.get(nameOf(source)) ?? '')
    : (markdownUrlTransform(source, 'src') ?? '');
}

/** The names of all pictures that lie beside the document's text. */
export function ownPicturesOf(doc: Node): string[] {
  const names = new Set<string>();
  doc.descendants(({ type, attrs, textContent }) => {
    const sources: unknown[] =
      type.name === 'image'
        ? [attrs.src]
        : type.name === 'dataFence'
          ? picturesOfFence(String(attrs.kind), textContent)
          : [];
    for (const source of sources)
      if (typeof source === 'string' && isOwnPicture(source)) names.add(nameOf(source));
  });
  return [...names];
}

interface ImageAttributes {
  src?: unknown;
  alt?: unknown;
  title?: unknown;
}

/** The picture as HTML. A figure also keeps the address from before the lookup. */
function writeImage({ src, alt, title }: ImageAttributes, resolve: SourceResolver, isFigure: boolean) {
  const image = (source: unknown) => ['img', { src: source, alt, title }] as const;
  if (typeof src !== 'string') return image(src);
  const resolved = resolve(src);
  if (!isFigure) return image(resolved);
  const caption = typeof title === 'string' && title.trim() !== '' ? title : null;
  return [
    'span',
    {
      'data-rte-image': '',
      'data-rte-image-src': src,
      ...(resolved === '' && { 'data-rte-image-blocked': '' }),
    },
    image(resolved),
    ...(caption === null ? [] : [['span', { 'data-rte-image-caption': '' }, caption] as const]),
  ] as const;
}

function readFigure(figure: HTMLElement): ImageAttributes | false {
  const image = figure.querySelector('img');
  if (!image) return false;
  const caption = figure.querySelector('[data-rte-image-caption]')?.textContent.trim();
  return {
    src: figure.getAttribute('data-rte-image-src') || image.getAttribute('src'),
    alt: image.getAttribute('alt'),
    title: caption || image.getAttribute('title'),
  };
}

type PictureText = string | number | null | undefined;
interface PictureAttributes extends Record<string, PictureText> {
  src?: string | null;
  alt?: string | null;
  title?: string | null;
  linkHref?: string | null;
}

const quoted = (value: PictureText) => `"${String(value).replaceAll('"', '&quot;')}"`;

function writeMarkdown({ linkHref, ...attrs }: PictureAttributes): string {
  // Markdown has no sizes for pictures, but takes pictures with a size as HTML.
  if (attrs.width || attrs.height) {
    const given = Object.entries(attrs).filter(([, value]) => value !== null && value !== undefined);
    const image = `<img ${given.map(([name, value]) => `${name}=${quoted(value)}`).join(' ')}>`;
    return linkHref ? `<a href=${quoted(linkHref)}>${image}</a>` : image;
  }
  const { src, alt, title } = attrs;
  const named = title ? `${src ?? ''} "${title.replace(/["\\]/g, String.raw`\$&`)}"` : (src ?? '');
  const image = `![${alt ?? ''}](${named})`;
  return linkHref ? `[${image}](${linkHref})` : image;
}

/** A paragraph that holds nothing but a picture stays a paragraph. */
const DocumentParagraph = EditorNode.create({
  name: 'paragraph',
  priority: 1000,
  group: 'block',
  content: 'inline*',
  // The parser knows most tags that stand by themselves, but not this one.
  parseHTML: () => [{ tag: 'p' }, { tag: 'summary' }],
  renderHTML: () => ['p', 0],
  parseMarkdown: (token, helpers) => ({
    type: 'paragraph',
    content: helpers.parseInline(token.tokens ?? []),
  }),
  renderMarkdown: ({ content = [] }, helpers) => helpers.renderChildren(content),
});

export function createImageExtensions(
  resolve: SourceResolver,
  { figure }: { figure: boolean },
): AnyExtension[] {
  return [
    DocumentParagraph,
    Image.extend({
      // Link marks are for texts alone. A picture keeps its own link for when its block is written anew.
      addAttributes() {
        const parseHTML = (element: HTMLElement) => element.closest('a')?.getAttribute('href') ?? null;
        return { ...this.parent?.(), linkHref: { default: null, rendered: false, parseHTML } };
      },
      parseMarkdown: ({ href: src, title, text: alt, linkHref }, { createNode }) =>
        createNode('image', { src, title, alt, linkHref: (linkHref as string | undefined) ?? null }),
      renderMarkdown: ({ attrs = {} }) => writeMarkdown(attrs),
      parseHTML() {
        const plain = this.parent?.() ?? [];
        return figure ? [{ tag: 'span[data-rte-image]', getAttrs: readFigure }, ...plain] : plain;
      },
      renderHTML: ({ node }) => writeImage(node.attrs, resolve, figure),
    }).configure({ inline: true, allowBase64: true }),
  ];
}

/** Pictures that show once their addresses are known, and new ones as these change. */
export function createMediaImageExtensions(media: CellView<DocumentMedia>): AnyExtension[] {
  const resolve: SourceResolver = (source) => resolveSource(source, media.get());
  return createImageExtensions(resolve, { figure: true }).map((extension) => {
    if (extension.type !== 'node' || extension.name !== 'image') return extension;
    return extension.extend({
      addNodeView:
        () =>
        ({ node }: { node: Node }) =>
          imageView(node, media, resolve),
    });
  });
}

function imageView(first: Node, media: CellView<DocumentMedia>, resolve: SourceResolver) {
  let node = first;
  const dom = document.createElement('span');
  const image = document.createElement('img');
  const caption = document.createElement('span');
  dom.dataset.rteImage = '';
  dom.dataset.rteMedia = '';
  image.draggable = false;
  caption.dataset.rteImageCaption = '';
  dom.append(image);

  const refresh = () => {
    const { src, alt, title } = node.attrs as Record<string, unknown>;
    const source = typeof src === 'string' ? src : '';
    const resolved = resolve(source);
    const isPending = resolved === '' && isOwnPicture(source) && media.get().status !== 'ready';
    dom.dataset.rteImageSrc = source;
    dom.toggleAttribute('data-rte-image-blocked', resolved === '' && !isPending);
    image.alt = typeof alt === 'string' ? alt : '';
    image.toggleAttribute('data-pending', isPending);
    if (resolved === '') image.removeAttribute('src');
    else if (image.getAttribute('src') !== resolved) image.src = resolved;
    caption.textContent = typeof title === 'string' ? title.trim() : '';
    if (caption.textContent === '') caption.remove();
    else dom.append(caption);
  };
  refresh();
  const unsubscribe = media.subscribe(refresh);
  return {
    dom,
    update(next: Node) {
      if (next.type !== node.type || next.attrs.src !== node.attrs.src) return false;
      node = next;
      refresh();
      return true;
    },
    ignoreMutation: () => true,
    destroy: unsubscribe,
  };
}
