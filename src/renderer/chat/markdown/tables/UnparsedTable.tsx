import { LayoutCellView, SizedTable } from './SizedTable.tsx';
import type { ParsedTable } from './parseMarkdownTable.ts';
import type { CellContent } from './tableLayout.ts';

/** Stands in for a table card until the renderer has loaded, at the same height. */
export function UnparsedTable({
  table: { layout, sizing },
  wordsOf,
}: {
  table: ParsedTable;
  wordsOf(markdown: string): string;
}) {
  const wordsIn = (content: CellContent) => {
    if (content.kind === 'value') return wordsOf(content.markdown) || null;
    if (content.kind === 'summaryLabel' || content.subline === null) return wordsOf(content.label) || null;
    return [wordsOf(content.label), <br key="break" />, wordsOf(content.subline)];
  };
  const [header = [], ...rows] = layout.map((cells, row) => (
    <tr key={row}>
      {cells.map((cell, column) => (
        <LayoutCellView key={column} cell={cell}>
          {wordsIn(cell.content)}
        </LayoutCellView>
      ))}
    </tr>
  ));
  return (
    <SizedTable sizing={sizing}>
      <thead>{header}</thead>
      <tbody>{rows}</tbody>
    </SizedTable>
  );
}
