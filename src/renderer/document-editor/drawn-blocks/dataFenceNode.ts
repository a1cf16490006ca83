import { type JSONContent, Node } from '@tiptap/core';
import { isKeyOf } from '../../../foundation/validate/records.ts';

export interface DataFenceOptions {
  /** The renderers by kind of data. Any other fence is code. */
  renderers: Readonly<Record<string, unknown>>;
  showSourceToggle: boolean;
}

const textOf = ({ content = [] }: JSONContent) => content.map(({ text = '' }) => text).join('');

/** A fenced block whose text is data: its opening line names the kind, and may say more. */
export const DataFenceNode = Node.create<DataFenceOptions>({
  name: 'dataFence',
  // Before the code block, which takes all that is fenced.
  priority: 200,
  group: 'block',
  content: 'text*',
  marks: '',
  code: true,
  defining: true,
  isolating: true,
  addOptions: () => ({ renderers: {}, showSourceToggle: true }),
  addAttributes: () => ({ kind: { default: '' }, meta: { default: '' } }),
  parseHTML: () => [{ tag: 'div[data-data-fence]', preserveWhitespace: 'full', contentElement: 'pre' }],
  renderHTML: ({ HTMLAttributes }) => ['div', { ...HTMLAttributes, 'data-data-fence': '' }, ['pre', 0]],
  markdownTokenName: 'code',
  parseMarkdown(token) {
    const [, kind = '', meta = ''] = /^(\S+)\s*(.*)$/.exec(token.lang?.trim() ?? '') ?? [];
    if (!isKeyOf(this.options.renderers, kind)) return [];
    const text = token.text ?? '';
    return { type: 'dataFence', attrs: { kind, meta }, content: text === '' ? [] : [{ type: 'text', text }] };
  },
  renderMarkdown(node) {
    const body = textOf(node);
    const longest = Math.max(2, ...(body.match(/^`{3,}/gm) ?? []).map(({ length }) => length));
    const fence = '`'.repeat(longest + 1);
    const { kind = '', meta = '' } = node.attrs ?? {};
    return `${fence}${`${kind} ${meta}`.trim()}\n${body === '' ? '' : `${body}\n`}${fence}`;
  },
});
