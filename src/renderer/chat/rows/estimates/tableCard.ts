import { proseMeasures } from '../../markdown/proseMeasures.ts';
import { tableCardWidthPx } from '../../markdown/tables/columnSizing.ts';
import type { ParsedTable } from '../../markdown/tables/parseMarkdownTable.ts';
import type { LayoutCell } from '../../markdown/tables/tableLayout.ts';

type CellFace = 'body' | 'semibold' | 'subline';

export type TableText =
  | { kind: 'cell'; markdown: string; pad: string; face: CellFace; isTabular: boolean; textWidthPx: number }
  | { kind: 'footnote'; markdown: string; widthPx: number };

export interface TableMeasuring {
  /** From the column's beginning to the end of the plane. */
  tableRowWidthPx: number;
  messageColumnPx: number;
  tableRulePx: number;
  /** Answers a number of lines. */
  tableText(text: TableText): number;
}

const { tableLinePx, tableCellInlinePaddingPx, tableCellBlockPaddingPx } = proseMeasures;
const SMALL_LINE_PX = 14;
const CARD_PADDING_PX = 24;
const FOOTNOTE_GAP_PX = 8;
/** As the theme draws it, below a table that is too wide. */
const SCROLLBAR_PX = 8;

function tableCardCellHeight(cell: LayoutCell, columnWidthPx: number, measuring: TableMeasuring): number {
  const { content, isNumeric: isTabular } = cell;
  const textWidthPx =
    columnWidthPx - tableCellInlinePaddingPx - (cell.hasLeadingRule ? measuring.tableRulePx : 0);
  const linesOf = (markdown: string, face: CellFace, pad = '') =>
    measuring.tableText({ kind: 'cell', markdown, pad, face, isTabular, textWidthPx });
  const face = cell.weight === 'semibold' ? 'semibold' : 'body';
  if (content.kind === 'value') return tableLinePx * linesOf(content.markdown, face, content.pad?.text);
  const labelPx = tableLinePx * linesOf(content.label, face);
  if (content.kind !== 'header' || content.subline === null) return labelPx;
  return labelPx + Math.max(tableLinePx, SMALL_LINE_PX * linesOf(content.subline, 'subline'));
}

export function tableCardHeight(
  { sizing, layout, footnote }: Pick<ParsedTable, 'sizing' | 'layout' | 'footnote'>,
  measuring: TableMeasuring,
): number {
  const availablePx = tableCardWidthPx(sizing, measuring.messageColumnPx, measuring.tableRowWidthPx);
  const tablePx = Math.max(availablePx, sizing.minWidthPx);
  let heightPx = CARD_PADDING_PX + measuring.tableRulePx * Math.max(0, layout.length - 1);
  for (const cells of layout) {
    const tallestPx = cells.reduce<number>(
      (px, cell, column) =>
        Math.max(px, tableCardCellHeight(cell, tablePx * (sizing.shares[column] ?? 0), measuring)),
      tableLinePx,
    );
    heightPx += tableCellBlockPaddingPx + tallestPx;
  }
  if (tablePx > availablePx) heightPx += SCROLLBAR_PX;
  if (footnote === null) return heightPx;
  const footnoteLines = measuring.tableText({ kind: 'footnote', markdown: footnote, widthPx: availablePx });
  return heightPx + FOOTNOTE_GAP_PX + SMALL_LINE_PX * footnoteLines;
}
