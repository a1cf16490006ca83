import { Fragment, type Node, Slice } from '@tiptap/pm/model';

/** The parser folds a tab into a space, but keeps this character. */
const BETWEEN_CELLS = '\u001F';
const GAP = new RegExp(` *${BETWEEN_CELLS} *`, 'g');
const BROKEN_LINES = 'br, hr, p, div, pre, blockquote, ul, ol, li, h1, h2, h3, h4, h5, h6';

function rowOf({ cells, ownerDocument }: HTMLTableRowElement): HTMLElement {
  const line = ownerDocument.createElement('div');
  for (const [index, cell] of [...cells].entries()) {
    for (const broken of cell.querySelectorAll(BROKEN_LINES)) broken.replaceWith(...broken.childNodes, ' ');
    line.append(index > 0 ? BETWEEN_CELLS : '', ...cell.childNodes);
  }
  return line;
}

const blocksOf = ({ cells, ownerDocument }: HTMLTableRowElement): HTMLElement[] =>
  [...cells].map((cell) => {
    const block = ownerDocument.createElement('div');
    block.append(...cell.childNodes);
    return block;
  });

/** A prompt has no tables: each row becomes a line. Pages also use tables for their layout; those only fall apart. */
export function tablesToLines(html: string): string {
  if (!/<table/i.test(html)) return html;
  const { body } = new DOMParser().parseFromString(html, 'text/html');
  const tables = [...body.querySelectorAll('table')];
  const layouts = new Set(tables.filter((table) => table.querySelector('table')));
  for (const table of tables.toReversed()) {
    const lines = [...table.rows].flatMap((row) =>
      layouts.has(table) || row.cells.length < 2 ? blocksOf(row) : [rowOf(row)],
    );
    table.replaceWith(...(table.caption?.childNodes ?? []), ...lines);
  }
  return body.innerHTML;
}

const withTabs = (content: Fragment): Fragment =>
  Fragment.fromArray(
    content.content.map((node: Node) =>
      node.isText
        ? node.type.schema.text((node.text ?? '').replace(GAP, '\t'), node.marks)
        : node.copy(withTabs(node.content)),
    ),
  );

/** Puts tabs in place of the marks that `tablesToLines` has left between cells. */
export const separateCellsByTabs = ({ content, openStart, openEnd }: Slice): Slice =>
  new Slice(withTabs(content), openStart, openEnd);
