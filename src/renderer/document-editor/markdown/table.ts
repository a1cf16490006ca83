import type {
  JSONContent,
  MarkdownParseHelpers,
  MarkdownParseResult,
  MarkdownRendererHelpers,
  MarkdownToken,
} from '@tiptap/core';
import { Table } from '@tiptap/extension-table';
import type { Node } from '@tiptap/pm/model';
import { Plugin } from '@tiptap/pm/state';
import { Decoration, DecorationSet } from '@tiptap/pm/view';

type Align = 'left' | 'right' | 'center' | null;
type TableToken = MarkdownToken & {
  header?: { text?: string }[];
  rows?: { text?: string }[][];
};

const { parseMarkdown: parsePlainTable, renderMarkdown: writePlainTable } = Table.config as {
  parseMarkdown?: (token: TableToken, helpers: MarkdownParseHelpers) => MarkdownParseResult;
  renderMarkdown?: (node: JSONContent, helpers: MarkdownRendererHelpers) => string;
};
if (!parsePlainTable || !writePlainTable) throw new Error('The table extension doesn’t support markdown.');

const cellsOfLine = (line: string) =>
  line
    .replace(/^\s*\||\|\s*$/g, '')
    .split(/(?<!\\)\|/)
    .map((cell) => cell.trim());

function parseTable(token: TableToken, helpers: MarkdownParseHelpers) {
  const table = parsePlainTable!(token, helpers);
  if (Array.isArray(table) || 'mark' in table) return table;
  const source = token.raw?.replace(/\n+$/, '');
  const cells = [token.header ?? [], ...(token.rows ?? [])].map((row) => row.map(({ text = '' }) => text));
  const attrs = { ...table.attrs, markdownSource: source || null, markdownCells: JSON.stringify(cells) };
  return { ...table, attrs };
}

/** Puts the columns' alignments into the second line of a written table. */
export function writeAlignmentRow(table: string, alignments: readonly Align[]): string {
  const lines = table.split('\n');
  const row = lines[1];
  if (row === undefined || !alignments.some(Boolean)) return table;
  const cells = row
    .slice(row.indexOf('|') + 1, row.lastIndexOf('|'))
    .split('|')
    .map((written, index) => {
      const cell = written.trim();
      const hyphens = (count: number) => '-'.repeat(Math.max(1, count));
      switch (alignments[index]) {
        case 'left':
          return `:${hyphens(cell.length - 1)}`;
        case 'right':
          return `${hyphens(cell.length - 1)}:`;
        case 'center':
          return `:${hyphens(cell.length - 2)}:`;
        default:
          return cell;
      }
    });
  return lines.with(1, `| ${cells.join(' | ')} |`).join('\n');
}

/** Every table in markdown has a header. Where none is marked, as in a word processor’s, an empty one would be added. */
function withHeader({ content = [], ...table }: JSONContent): JSONContent {
  const [first, ...others] = content;
  const cells = first?.content?.map((cell) => ({ ...cell, type: 'tableHeader' }));
  return { ...table, content: [{ ...first, content: cells }, ...others] };
}

/** Doesn't fill up the columns: a longer word would change every line. */
function writeTable(node: JSONContent, helpers: MarkdownRendererHelpers): string {
  const lines = writePlainTable!(withHeader(node), helpers).trim().split('\n').map(cellsOfLine);
  const { markdownSource, markdownCells } = node.attrs ?? {};
  if (typeof markdownSource === 'string' && JSON.stringify(lines.toSpliced(1, 1)) === markdownCells)
    return markdownSource;
  const table = lines
    .map((cells, index) => `| ${(index === 1 ? cells.map(() => '---') : cells).join(' | ')} |`)
    .join('\n');
  const aligned = (node.content?.[0]?.content ?? []).map(({ attrs }) => (attrs?.align ?? null) as Align);
  return writeAlignmentRow(table, aligned);
}

const COLUMN_MARKER = 'data-rte-numbers';
const PLACEHOLDER = /^(?:[-–—?]|n\/a|tbd)?$/i;
const NUMBER =
  /^[(~≈+−-]?\s*(?:[A-Z]{3}\s?|\p{Sc}\s?)?[+−-]?\d[\d\s.,:’']*(?:\s?(?:%|\p{Sc}|[A-Za-zµ°]{1,3}))?\)?$/u;

/** Marks the columns that hold numbers alone. The first one names its rows, and is never marked. */
function markedColumnDecorations(table: Node, position: number): Decoration[] {
  const hasHeader = table.firstChild?.firstChild?.type.name === 'tableHeader';
  const columns = new Map<
    number,
    { cells: { from: number; to: number }[]; tested: number; isNumeric: boolean }
  >();
  table.forEach((row, rowOffset, rowIndex) => {
    let column = 0;
    row.forEach((cell, cellOffset) => {
      const span = Number(cell.attrs.colspan ?? 1);
      const known = columns.get(column) ?? { cells: [], tested: 0, isNumeric: true };
      if (column > 0) columns.set(column, known);
      const from = position + 1 + rowOffset + 1 + cellOffset;
      known.cells.push({ from, to: from + cell.nodeSize });
      const text = cell.textContent.trim();
      if ((rowIndex > 0 || !hasHeader) && span === 1 && !PLACEHOLDER.test(text)) {
        known.tested++;
        known.isNumeric &&= NUMBER.test(text);
      }
      column += span;
    });
  });
  return [...columns.values()]
    .filter(({ tested, isNumeric }) => tested > 0 && isNumeric)
    .flatMap(({ cells }) => cells.map(({ from, to }) => Decoration.node(from, to, { [COLUMN_MARKER]: '' })));
}

function columnMarks(doc: Node): DecorationSet {
  const marks: Decoration[] = [];
  doc.descendants((node, position) => {
    if (node.type.name === 'table') marks.push(...markedColumnDecorations(node, position));
    return !node.isTextblock;
  });
  return DecorationSet.create(doc, marks);
}

export const DocumentTable = Table.extend({
  addAttributes: () => ({
    markdownSource: { default: null, rendered: false },
    markdownCells: { default: null, rendered: false },
  }),
  parseMarkdown: parseTable,
  renderMarkdown: writeTable,
  addProseMirrorPlugins() {
    return [
      ...(this.parent?.() ?? []),
      new Plugin<DecorationSet>({
        state: {
          init: (_, { doc }) => columnMarks(doc),
          apply: (transaction, marks) => (transaction.docChanged ? columnMarks(transaction.doc) : marks),
        },
        props: {
          decorations(state) {
            return this.getState(state);
          },
        },
      }),
    ];
  },
});
