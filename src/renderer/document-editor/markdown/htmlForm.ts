import type { Node } from '@tiptap/pm/model';

const TAGS: Readonly<Record<string, string>> = { bold: 'strong', italic: 'em', strike: 'del', code: 'code' };

const NAMES: Readonly<Record<string, string>> = { '&': '&amp;', '<': '&lt;', '"': '&quot;' };
const escaped = (text: string) => text.replace(/[&<"]/g, (sign) => NAMES[sign]!);

function writeInline(node: Node): string {
  if (node.type.name === 'hardBreak') return '<br>';
  if (node.type.name === 'softBreak') return '\n';
  if (!node.isText)
    return `<img src="${escaped(String(node.attrs.src))}" alt="${escaped(String(node.attrs.alt ?? ''))}">`;
  return node.marks.reduceRight(
    (text, { type, attrs }) => {
      if (type.name === 'link') return `<a href="${escaped(String(attrs.href))}">${text}</a>`;
      const tag = TAGS[type.name];
      return tag ? `<${tag}>${text}</${tag}>` : text;
    },
    escaped(node.text ?? ''),
  );
}

/** Texts with their marks as tags, since markdown's signs mean nothing within HTML. Blocks are only separated. */
export const writeAsHtml = (nodes: readonly Node[]): string =>
  nodes
    .map((node) => (node.isTextblock ? node.children.map(writeInline).join('') : writeAsHtml(node.children)))
    .join('\n\n')
    .trim();
