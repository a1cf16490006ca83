import type { JSONContent, MarkdownParseHelpers, MarkdownRendererHelpers, MarkdownToken } from '@tiptap/core';
import { ListItem, OrderedList, TaskList } from '@tiptap/extension-list';
import { listsByNumber } from '../../chat/markdown/syntax/listNumbering.ts';

const DEFAULT_MARKER = '-';
const MARKER = /^\s*([-*+])(?:\s|$)/;

export const isEmptyParagraph = ({ type, content }: JSONContent) => type === 'paragraph' && !content?.length;

function parseListItem(token: MarkdownToken, helpers: MarkdownParseHelpers): JSONContent | [] {
  if (token.type !== 'list_item') return [];
  const content = (token.tokens ?? []).flatMap((child) =>
    child.type === 'text' && child.tokens
      ? [{ type: 'paragraph', content: helpers.parseInline(child.tokens) }]
      : helpers.parseChildren([child]),
  );
  if (content[0]?.type !== 'paragraph') content.unshift({ type: 'paragraph', content: [] });
  const marker = MARKER.exec(token.raw ?? '')?.[1];
  const hasOwnMarker = marker !== undefined && marker !== DEFAULT_MARKER;
  return { type: 'listItem', ...(hasOwnMarker && { attrs: { marker } }), content };
}

export function writeListItem(
  node: JSONContent,
  { renderChildren }: Pick<MarkdownRendererHelpers, 'renderChildren'>,
  prefix: string,
): string {
  const all = node.content ?? [];
  const [first, ...others] = all.length > 1 && isEmptyParagraph(all[0]!) ? all.slice(1) : all;
  if (!first) return '';
  const indent = ' '.repeat(prefix.length);
  const indented = (text: string) => text.replace(/^(?=[^\n])/gm, indent);
  const write = (child: JSONContent) => renderChildren([child]).replace(/^\n+|\n+$/g, '');

  // A blank before the words would move the column at which the blocks below belong to the item.
  const start = first.type === 'paragraph' ? write(first).replace(/^[ \t]+/, '') : write(first);
  const lines = [
    start === ''
      ? prefix.trimEnd()
      : prefix + (first.type === 'paragraph' ? start : indented(start).slice(prefix.length)),
  ];
  for (const child of others) {
    const text = write(child);
    if (text === '') continue;
    // Right below words, a lone hyphen would make a heading of them.
    if (child.type === 'paragraph' || /^-(?:\n|$)/.test(text)) lines.push('');
    lines.push(indented(text));
  }
  return lines.join('\n');
}

/** Another sign would begin another list. So an item that joins a list takes the sign that most have there. */
export function withOneMarker(node: JSONContent): JSONContent {
  if (!node.content) return node;
  const content = node.content.map(withOneMarker);
  if (node.type !== 'bulletList') return { ...node, content };
  const markers = content.map(({ attrs }) => attrs?.marker as string | null | undefined);
  const countOf = (marker: unknown) => markers.filter((one) => one === marker).length;
  const marker = markers.toSorted((a, b) => countOf(b) - countOf(a))[0];
  return { ...node, content: content.map((item) => ({ ...item, attrs: { ...item.attrs, marker } })) };
}

/** Keeps the sign with which each item was written. */
export const DocumentListItem = ListItem.extend({
  addAttributes: () => ({ marker: { default: null, rendered: false } }),
  parseMarkdown: parseListItem,
  renderMarkdown(node, helpers, { parentType, index, meta }) {
    const { marker } = node.attrs ?? {};
    const start = Number((meta?.parentAttrs as { start?: unknown } | undefined)?.start ?? 1);
    const prefix =
      parentType === 'orderedList'
        ? `${start + index}. `
        : `${typeof marker === 'string' ? marker : DEFAULT_MARKER} `;
    return writeListItem(node, helpers, prefix);
  },
});

/** The library reads numbered lists by itself, and loses blocks and marks inside of them. */
export const DocumentOrderedList = OrderedList.extend({
  markdownTokenizer: { name: 'orderedList', level: 'block', start: () => -1, tokenize: () => undefined },
  parseMarkdown(token, helpers) {
    if (token.type !== 'list' || !token.ordered) return [];
    const lists = listsByNumber(token.items ?? [], ({ raw = '' }) => Number.parseInt(raw, 10));
    return lists.map(({ start, items }) => ({
      type: 'orderedList',
      ...(start !== 1 && { attrs: { start } }),
      content: helpers.parseChildren(items),
    }));
  },
});

const { markdownTokenizer: taskTokenizer } = TaskList.config;
if (!taskTokenizer) throw new Error('The task list extension doesn’t support markdown.');

/** Before each block, the library would cut all the text that follows into lines. */
export const DocumentTaskList = TaskList.extend({
  markdownTokenizer: {
    ...taskTokenizer,
    tokenize: (source, ...others) =>
      /^\s*[-+*]\s+\[[ x]\]\s/i.test(source) ? taskTokenizer.tokenize(source, ...others) : undefined,
  },
});
